#pragma once

#include "app/net/account/DeviceData.h"
#include "app/net/account/LanSetup.h"
#include "app/net/account/NamedTimeouts.h"
#include "app/net/account/SessionData.h"
#include "app/net/account/StorageData.h"

#include <functional>
#include <memory>
#include <string>

class SecurityData;

/// What the program knows of the signed-in session and its account. Every screen reads it.
///
/// Its parts say what other threads than the main thread may do.
class AccountData : public SessionData, public DeviceData, public StorageData, public LanSetup {
public:
    /// The first call, on the main thread, restores the credentials of the last run. Never destroyed. Any thread may
    /// ask from then on.
    static AccountData* getInstance();

    /// Takes in the server's answer to a sign-in and asks for the account's lists. Does nothing with a text that holds
    /// no object.
    void parseLoginReply(const std::string& reply);
    /// Signs out on this side: nothing of the account stays but the credentials in the settings.
    void clearSession();
    /// Goes on as another `DeviceMode`, or 0 for none, and asks the server for what that needs.
    void setMode(int mode);

    SecurityData* getSecurityData() const { return m_securityData.get(); }
    /// By its subscription, or without one by its own settings. Any thread.
    bool isCloudRecordingEnabled(int cameraId) const;

    // ---- Time-outs. Any thread may set and cancel; the functions run on the main thread and may do so too.

    /// A name may be in use several times.
    void setTimeout(const std::string& name, std::function<void()> function, float seconds);
    /// The oldest with that name.
    void cancelTimeout(const std::string& name) { m_timeouts.cancel(name); }

    /// Lets the time run on; ten times a second.
    void update(float dt);

private:
    AccountData();
    ~AccountData();
    void setUp();

    std::unique_ptr<SecurityData> m_securityData;
    NamedTimeouts m_timeouts;
    float m_secondClock = 0; // for the work of each whole second
};
