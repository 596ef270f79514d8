#pragma once

#include <functional>
#include <string>
#include <string_view>

/// Cuts the stream of a phone camera in the local network into its header and its units.
///
///   header length (2, little-endian) | header | then each unit: kind | length (4, big-endian) | data
class LocalStreamSplitter {
public:
    using HeaderHandler = std::function<void(std::string_view header)>;
    /// `startsChain`: the data begins a new encryption chain.
    using UnitHandler = std::function<void(std::string_view data, bool startsChain)>;

    LocalStreamSplitter(HeaderHandler onHeader, UnitHandler onUnit);

    /// Takes what was read. False when the stream claims an absurd length: it is lost then.
    bool feed(std::string_view chunk);

private:
    void takeHeader();

    HeaderHandler m_onHeader;
    UnitHandler m_onUnit;
    bool m_headerDone = false;
    std::string m_pending;
};
