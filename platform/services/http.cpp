/*
 * Sends small JSON requests to a service on this machine and computes SHA-1 digests as hex text. A
 * request goes out only if its port is a valid number and, once connected, proves to be held by
 * this user alone. Failure shows as status 0.
 */
#include "pal/services.h"

#include <array>
#include <charconv>
#include <cstdio>
#include <curl/curl.h>
#include <fstream>
#include <memory>
#include <mutex>
#include <openssl/evp.h>
#include <unistd.h>

namespace
{
constexpr long ConnectMilliseconds = 500; // it is this machine
constexpr long WholeMilliseconds = 10000;
constexpr std::size_t LongestReply = 1 << 20;

std::size_t addToReply(const char* bytes, std::size_t one, std::size_t count, void* reply)
{
    // Curl ends a transfer when the count returned differs from the one it passed. What came
    // before stays in the reply.
    auto& body = *static_cast<std::string*>(reply);
    if (body.size() + count > LongestReply)
        return 0; // ends the request
    body.append(bytes, one * count);
    return count;
}

// The text stands in an address, so it may be nothing but a port.
bool isPort(const std::string& text)
{
    unsigned short port = 0;
    // The whole text must be used up: "8080" passes, while "80/x", "70000" and "0" don't.
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), port);
    return error == std::errc() && end == text.data() + text.size() && port;
}

// Whether this user's programs alone listen at the port. Asked once the connection stands, before anything
// is sent: any other user could have taken the port first.
bool isOwnPort(int port)
{
    constexpr unsigned listening = 0x0A;
    bool isOwn = false;
    // Both tables, as a socket listening on IPv6 may take IPv4 connections too.
    for (const char* const table : {"/proc/net/tcp", "/proc/net/tcp6"}) {
        std::ifstream sockets(table);
        for (std::string line; std::getline(sockets, line);) {
            unsigned at = 0, state = 0, user = 0;
            // Number, own and other address with port, state, queues, timer, tries, user.
            if (std::sscanf(line.c_str(), " %*u: %*32[0-9A-F]:%x %*32[0-9A-F]:%*x %x %*s %*s %*s %u", &at,
                            &state, &user) != 3 ||
                state != listening || static_cast<int>(at) != port)
                continue;
            // One listener of another user decides, even after an own one was found. No listener
            // at all gives false too.
            if (user != geteuid())
                return false;
            isOwn = true;
        }
    }
    return isOwn;
}

int sendOnlyToOwnPort(void*, char*, char*, int port, int)
{
    return isOwnPort(port) ? CURL_PREREQFUNC_OK : CURL_PREREQFUNC_ABORT;
}

zr::HttpReply ask(const std::string& port, const std::string& method, const std::string& path,
                  const std::string& body)
{
    static std::once_flag first;
    // Once for all threads, before the first handle is made.
    std::call_once(first, [] { curl_global_init(CURL_GLOBAL_NOTHING); });
    const std::unique_ptr<CURL, void (*)(CURL*)> request(curl_easy_init(), curl_easy_cleanup);
    if (!request || !isPort(port))
        return {};
    const std::unique_ptr<curl_slist, void (*)(curl_slist*)> headers(
        curl_slist_append(nullptr, "Content-type: application/json"), curl_slist_free_all);
    zr::HttpReply reply;
    // Curl reads its options as variadic arguments, so numbers must be passed as long. It copies
    // strings such as the address, which may be temporary.
    const auto set = [&](CURLoption option, auto value) { curl_easy_setopt(request.get(), option, value); };
    set(CURLOPT_URL, ("http://127.0.0.1:" + port + "/" + path).c_str());
    set(CURLOPT_NOPROXY, "*");
    set(CURLOPT_CUSTOMREQUEST, method.c_str());
    set(CURLOPT_HTTPHEADER, headers.get());
    // Curl doesn't copy this one: body must live until the request is done. With the size given,
    // it may contain zeros.
    if (!body.empty()) {
        set(CURLOPT_POSTFIELDSIZE, static_cast<long>(body.size()));
        set(CURLOPT_POSTFIELDS, body.data());
    }
    set(CURLOPT_CONNECTTIMEOUT_MS, ConnectMilliseconds);
    set(CURLOPT_TIMEOUT_MS, WholeMilliseconds);
    set(CURLOPT_NOSIGNAL, 1L);
    set(CURLOPT_PREREQFUNCTION, sendOnlyToOwnPort);
    set(CURLOPT_WRITEFUNCTION, addToReply);
    set(CURLOPT_WRITEDATA, &reply.body);
    long status = 0;
    if (curl_easy_perform(request.get()) == CURLE_OK)
        curl_easy_getinfo(request.get(), CURLINFO_RESPONSE_CODE, &status);
    // Stays 0 if the request failed, though the body may hold part of a reply; look at the status
    // first.
    reply.status = static_cast<int>(status);
    return reply;
}

std::string sha1(const std::string& bytes)
{
    std::array<unsigned char, EVP_MAX_MD_SIZE> digest;
    unsigned int size = 0;
    EVP_Digest(bytes.data(), bytes.size(), digest.data(), &size, EVP_sha1(), nullptr);
    std::string text;
    for (unsigned int i = 0; i < size; ++i) {
        char pair[3];
        // Two digits per byte, leading zero kept: 10 becomes "0a", so 20 bytes give 40 characters.
        std::snprintf(pair, sizeof pair, "%02x", digest[i]);
        text += pair;
    }
    return text;
}
} // namespace

const zr::LocalServices* zrLocalServices()
{
    static constexpr zr::LocalServices services{ask, sha1};
    return &services;
}
