#pragma once

namespace Json {
class Value;
}

class AccountData;

/// Fills the settings and the store from the server's answer to a sign-in, which is an object.
void takeSignInReply(const Json::Value& reply, AccountData& account);

/// What servers tell with each mode: the records of this phone as a camera or hub, and the lists of cameras and hubs.
/// What is missing stays as it was.
void takeModeInfo(const Json::Value& info, AccountData& account);
