#pragma once

#include <string>

// The key pair that names this installation to the service, as PEM text; empty before the launch has made one. Main
// thread only.

std::string readClientPublicKey();
std::string readClientPrivateKey();
