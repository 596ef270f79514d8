#include "app/net/ClientKeys.h"

#include "app/foundation/Crypto.h"
#include "app/foundation/FileSystem.h"
#include "app/foundation/GlobalConfiguration.h"

std::string getClientPublicKeyPath() {
    return WritablePath + "Key/publiceKey.pem";
}

std::string getClientPrivateKeyPath() {
    return WritablePath + "Key/privateKey.pem";
}

std::string readClientPublicKey() {
    return readBundleFile(getClientPublicKeyPath());
}

std::string readClientPrivateKey() {
    return readBundleFile(getClientPrivateKeyPath());
}

bool makeClientKeys() {
    makeDirectory(WritablePath + "Key/");
    const std::string privateKey = getClientPrivateKeyPath();
    const std::string publicKey = getClientPublicKeyPath();
    return (fileExists(privateKey) && fileExists(publicKey)) || generateRSAKeyPair(privateKey, publicKey) == 1;
}
