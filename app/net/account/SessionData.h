#pragma once

#include "app/net/account/AccountRecords.h"
#include "app/net/account/SharedValues.h"

#include <atomic>
#include <string>
#include <utility>
#include <vector>

/// Who is signed in, with which keys, and to which account. Any thread, but for the operations that use the settings.
class SessionData {
public:
    using UserRecord = ::UserRecord;

    // ---- The session

    /// Another one after each sign-out: what a server told to one session mustn't serve the next.
    int getSessionNumber() const { return m_sessionNumber; }

    /// A `DeviceMode`, or 0 for none.
    int getMode() const { return m_values.get(&Values::mode); }

    /// Session token as hexadecimal text; empty when signed out.
    std::string getToken() const { return m_values.get(&Values::token); }
    void setToken(const std::string& token) { m_values.set(&Values::token, token); }
    /// Key of the frames with encryption `FRAME_AES`. Without one they can be neither sent nor read.
    std::string getAESKey() const { return m_values.get(&Values::aesKey); }
    void setAESKey(const std::string& key) { m_values.set(&Values::aesKey, key); }
    /// Names this session to the server when another connection joins it.
    std::string getSocketId() const { return m_values.get(&Values::socketId); }
    void setSocketId(const std::string& id) { m_values.set(&Values::socketId, id); }
    /// Key of live and recorded media.
    std::string getStreamKey() const { return m_values.get(&Values::streamKey); }
    void setStreamKey(const std::string& key) { m_values.set(&Values::streamKey, key); }

    // ---- The user

    /// -1 when signed out.
    int getUserId() const { return m_values.get(&Values::userId); }
    void setUserId(int id) { m_values.set(&Values::userId, id); }
    /// The same id for screens that compare users; 0 when signed out.
    int getLoginUserId() const { return m_values.get(&Values::loginUserId); }
    void setLoginUserId(int id) { m_values.set(&Values::loginUserId, id); }
    std::string getUsername() const { return m_values.get(&Values::username); }
    void setUsername(const std::string& username) { m_values.set(&Values::username, username); }
    /// In the clear, in memory only.
    std::string getPassword() const { return m_values.get(&Values::password); }
    void setPassword(const std::string& password) { m_values.set(&Values::password, password); }
    UserRecord getUserInfo() const { return m_values.get(&Values::userInfo); }
    void setUserInfo(const UserRecord& user) { m_values.set(&Values::userInfo, user); }
    void markUserHasPassword();
    std::string getAuthKey() const { return m_values.get(&Values::authKey); }
    void setAuthKey(const std::string& key) { m_values.set(&Values::authKey, key); }

    // ---- The account

    int getAccountId() const { return m_values.get(&Values::accountId); }
    void setAccountId(int id) { m_values.set(&Values::accountId, id); }
    std::string getAccountName() const { return m_values.get(&Values::accountName); }
    void setAccountName(const std::string& name) { m_values.set(&Values::accountName, name); }
    std::string getAddressLine1() const { return m_values.get(&Values::addressLine1); }
    void setAddressLine1(const std::string& line) { m_values.set(&Values::addressLine1, line); }
    std::string getAddressLine2() const { return m_values.get(&Values::addressLine2); }
    void setAddressLine2(const std::string& line) { m_values.set(&Values::addressLine2, line); }
    std::string getCountry() const { return m_values.get(&Values::country); }
    void setCountry(const std::string& country) { m_values.set(&Values::country, country); }
    std::string getState() const { return m_values.get(&Values::state); }
    void setState(const std::string& state) { m_values.set(&Values::state, state); }
    std::string getPostCode() const { return m_values.get(&Values::postCode); }
    void setPostCode(const std::string& code) { m_values.set(&Values::postCode, code); }
    std::string getDateCreated() const { return m_values.get(&Values::dateCreated); }
    void setDateCreated(const std::string& date) { m_values.set(&Values::dateCreated, date); }
    std::string getDateUpdated() const { return m_values.get(&Values::dateUpdated); }
    void setDateUpdated(const std::string& date) { m_values.set(&Values::dateUpdated, date); }
    /// Key of the account's recording files.
    std::string getServerKey() const { return m_values.get(&Values::serverKey); }
    void setServerKey(const std::string& key) { m_values.set(&Values::serverKey, key); }
    /// Of the hubs' own servers, to which cameras send their clips.
    std::string getFtpPassword() const { return m_values.get(&Values::ftpPassword); }
    void setFtpPassword(const std::string& password) { m_values.set(&Values::ftpPassword, password); }

    /// Empty until a page has asked the service for it.
    std::vector<VendorEntry> getVendorList() const { return m_values.get(&Values::vendors); }
    void setVendorList(const std::vector<VendorEntry>& vendors) { m_values.set(&Values::vendors, vendors); }

    // ---- What the settings keep for the next start. Main thread only.

    /// Keeps the user name and, encrypted, the password.
    void saveCredentials(const std::string& username, const std::string& password);
    // Authorisation keys of the account's users outlive the session.
    void saveUserAuthKey(int userId, const std::string& key);
    std::string loadUserAuthKey(int userId) const;

protected:
    void restoreCredentials();
    void setMode(int mode) { m_values.set(&Values::mode, mode); }
    /// The saved user name and authorisation keys stay.
    void clearSession();

private:
    struct Values {
        int mode = 0;
        std::string token;
        std::string aesKey;
        std::string socketId;
        std::string streamKey;

        int userId = -1;
        int loginUserId = 0;
        std::string username;
        std::string password;
        UserRecord userInfo;
        std::string authKey;

        int accountId = 0;
        std::string accountName;
        std::string addressLine1;
        std::string addressLine2;
        std::string country;
        std::string state;
        std::string postCode;
        std::string dateCreated;
        std::string dateUpdated;
        std::string serverKey;
        std::string ftpPassword;
        std::vector<VendorEntry> vendors;
    };

    SharedValues<Values> m_values;
    std::atomic<int> m_sessionNumber = 1;
};
