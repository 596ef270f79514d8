#pragma once

#include "tests/support/HomeTest.h"

/// Somebody signs in to use this device as a camera or a hub, with the service's stores for its recordings.
class ModeTest : public HomeTest {
protected:
    void signInAs(int mode) {
        const auto listening = service.entries([](const auto& entry) { return entry["event"] == "listening"; })[0];
        GoogleDriveHost = S3Domain = "localhost:" + listening["storagePort"].asString();
        StorageAuthorities = listening["storageCertificate"].asString();
        account->setMode(0);
        SelectedMode = mode;
        show(LoginScene::createScene());
        type("Username/Email", "nora@lindqvist.example");
        type("Password", "lighthouse7");
        tapText("Submit");
    }
};
