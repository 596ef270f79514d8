#pragma once

#include <string>

// The key pair that names this installation to the service. Main thread only.

std::string getClientPublicKeyPath();
std::string getClientPrivateKeyPath();

/// PEM text; empty before the launch has made the keys.
std::string readClientPublicKey();
std::string readClientPrivateKey();

/// Unless there are both. False when they can't be written.
bool makeClientKeys();
