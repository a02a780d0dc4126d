// Requests to services on this machine that belong to the same user. Nothing goes further than that.
#pragma once

#include <string>

namespace zr
{
struct HttpReply {
    int status = 0; // 0: nobody answered in time, or the port is somebody else's
    std::string body;

    bool isGood() const { return status >= 200 && status < 300; }
};

// Waits for the answer, so call it on a worker. The body is JSON. A port that is no number reaches nobody.
HttpReply askLocalService(const std::string& port, const std::string& method, const std::string& path,
                          const std::string& body);

std::string sha1(const std::string& bytes); // 40 hexadecimal digits in lower case
} // namespace zr
