#pragma once

namespace Json {
class Value;
}

class AccountData;

/// Fills the settings and the store from the server's answer to a sign-in, which is an object.
void takeSignInReply(const Json::Value& reply, AccountData& account);
