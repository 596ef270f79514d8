#pragma once

#include "app/foundation/GlobalConfiguration.h"
#include "tests/support/ServiceProcess.h"

/// The program's clips go to the stores that are played beside the service's servers.
inline void useStoresOf(const ServiceProcess& service) {
    const auto listening = service.entries([](const auto& entry) { return entry["event"] == "listening"; })[0];
    GoogleDriveHost = S3Domain = "localhost:" + listening["storagePort"].asString();
    StorageAuthorities = listening["storageCertificate"].asString();
}
