#pragma once

/// Tells the settings which of them are secret. Once, before anybody asks for one.
void protectStoredSecrets();
