#include "app/media/upload/StorageTransfer.h"

#include "app/foundation/GlobalConfiguration.h"

#include <chrono>
#include <utility>

using engine::network::HttpRequest;
using engine::network::HttpTransfer;

HttpTransfer makeStorageTransfer(const std::function<bool()>& isStopped) {
    HttpTransfer transfer(std::chrono::seconds(30));
    transfer.keepRequestsUnchanged();
    transfer.setStopCondition(isStopped);
    if (!StorageAuthorities.empty())
        transfer.setSslFile(StorageAuthorities);
    return transfer;
}

engine::RefPtr<HttpRequest> makeStorageRequest(HttpRequest::Type type, const std::string& url,
                                               const std::vector<std::string>& headers, std::vector<char> body) {
    auto request = engine::makeRef<HttpRequest>();
    request->setType(type);
    request->setUrl(url);
    request->setHeaders(headers);
    request->setBody(std::move(body));
    return request;
}
