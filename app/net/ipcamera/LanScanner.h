#pragma once

#include <string>
#include <vector>

class WakeEvent;

/// Finds devices with a web page, as most cameras have one: tries port 80 of a range of addresses. One thread at a
/// time.
class LanScanner {
public:
    /// The network's first three parts, as "192.168.1".
    void setPrefix(const std::string& prefix) { m_prefix = prefix; }
    /// The last parts to try, `to` excluded.
    void setRange(int from, int to) {
        m_from = from;
        m_to = to;
    }

    /// All addresses found so far, each once. Blocks for 0.4 s at most, or until `cancel` is set.
    std::vector<std::string> scan(const WakeEvent& cancel);

private:
    std::string m_prefix;
    int m_from = 0;
    int m_to = 0;
    std::vector<std::string> m_found;
};
