/*
 * Carries strings over a connected socket: first the length as a raw std::size_t, then the bytes.
 * Both directions run through one loop that differs just in the system call handed to it, so the
 * two ends must agree on the width and byte order of std::size_t.
 */
#include "modeler/process/connection.h"

#include <cerrno>
#include <cstddef>
#include <sys/socket.h>

namespace zr::process
{
namespace
{
// In as many pieces as the system likes.
template <class Move> bool transfer(char* bytes, std::size_t size, const Move& move)
{
    while (size > 0) {
        const ssize_t moved = move(bytes, size);
        // Zero from recv means that the other side has closed; a call that a signal broke off
        // (EINTR) is tried again.
        if (moved == 0 || (moved < 0 && errno != EINTR))
            return false;
        if (moved > 0) {
            bytes += moved;
            size -= static_cast<std::size_t>(moved);
        }
    }
    return true;
}
} // namespace

bool sendMessage(int connection, const std::string& message)
{
    const auto send = [=](char* bytes, std::size_t size) {
        // Without MSG_NOSIGNAL, writing to a closed connection would raise SIGPIPE and by default
        // end the program.
        return ::send(connection, bytes, size, MSG_NOSIGNAL);
    };
    std::size_t size = message.size();
    return transfer(reinterpret_cast<char*>(&size), sizeof size, send) &&
           transfer(const_cast<char*>(message.data()), size, send);
}

std::optional<std::string> receiveMessage(int connection)
{
    const auto receive = [=](char* bytes, std::size_t size) { return recv(connection, bytes, size, 0); };
    std::size_t size = 0;
    if (!transfer(reinterpret_cast<char*>(&size), sizeof size, receive))
        return std::nullopt;
    std::string message(size, '\0');
    return transfer(message.data(), size, receive) ? std::optional(std::move(message)) : std::nullopt;
}
} // namespace zr::process
