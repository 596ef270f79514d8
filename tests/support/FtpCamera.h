#pragma once

#include "tests/support/LoopbackClient.h"

#include <cstdio>
#include <string>

// What cameras say to the FTP server of their hub.

inline std::string readFtpReply(const LoopbackClient& camera) {
    std::string line;
    for (std::string byte; !line.ends_with('\n') && !(byte = camera.read(1)).empty();)
        line += byte;
    return line;
}

/// Gives the port that awaits a file; 0 when there is none.
inline int openFtpUpload(const LoopbackClient& camera) {
    camera.write("PASV\r\n");
    const std::string reply = readFtpReply(camera);
    int high = 0;
    int low = 0;
    std::sscanf(reply.c_str(), "227 Entering Passive Mode(127,0,0,1,%d,%d", &high, &low);
    return high * 256 + low;
}
