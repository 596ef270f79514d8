#include "app/net/ClientKeys.h"

#include "app/foundation/FileSystem.h"
#include "app/foundation/GlobalConfiguration.h"

std::string readClientPublicKey() {
    return readBundleFile(WritablePath + "Key/publiceKey.pem");
}

std::string readClientPrivateKey() {
    return readBundleFile(WritablePath + "Key/privateKey.pem");
}
