// Messages between the program and a process of the kernel: a size, and so many bytes.
#pragma once

#include <optional>
#include <string>

namespace zr::process
{
constexpr int askedOn = 3; // the process's end of the connection

enum class Outcome : char {
    Done,
    LastOne, // done, but the process has to go now
    Crashed  // in the attempt whose number follows
};

// False, or nothing: the other side has gone.
bool sendMessage(int connection, const std::string& message);
std::optional<std::string> receiveMessage(int connection);
} // namespace zr::process
