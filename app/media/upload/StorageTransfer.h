#pragma once

#include "engine/core/RefPtr.h"
#include "engine/network/HttpRequest.h"
#include "engine/network/HttpTransfer.h"

#include <functional>
#include <string>
#include <vector>

// How the program talks to stores outside the service. Any thread.

/// Gives up a store that is silent for half a minute, and ends soon after `isStopped` says so.
engine::network::HttpTransfer makeStorageTransfer(const std::function<bool()>& isStopped);

engine::RefPtr<engine::network::HttpRequest> makeStorageRequest(engine::network::HttpRequest::Type type,
                                                                const std::string& url,
                                                                const std::vector<std::string>& headers,
                                                                std::vector<char> body = {});
