#pragma once

#include <functional>
#include <string>

namespace Json {
class Value;
}

namespace engine {
class Node;
}

enum class TextId;

/// The code with which a user brings the account's stream key to a new phone. The server doesn't know it; the phone
/// that made it keeps it. Main thread only.
class UserCode {
public:
    explicit UserCode(int userId) : m_userId(userId) {}

    /// Takes the code that this phone keeps. One that doesn't open the user's key any more is forgotten, and
    /// `outdatedText` stands in its place. True when the next one opens the key: only the answer to it was lost.
    bool load(const std::string& encryptedKey, const std::string& outdatedText);

    /// The code, or what is known of it instead.
    const std::string& getText() const { return m_text; }
    void setText(const std::string& text);

    /// Makes the next code and the request that tells the server its key. The text stays until that has been taken.
    Json::Value renew();
    /// Until the server has answered. The text may be a code that opens nothing any more.
    bool isBeingRenewed() const { return m_isBeingRenewed; }
    /// False when no code was renewed.
    bool onRenewed();
    /// The user's key under the next code.
    const std::string& getEncryptedKey() const { return m_encryptedKey; }

    /// A box over the page, with a button that asks for another code.
    void showBox(engine::Node& page, TextId titleText, const std::function<void()>& onReset) const;

private:
    void take(const std::string& nextCode);

    int m_userId;
    std::string m_text;
    bool m_isBeingRenewed = false;
    std::string m_encryptedKey;
};
