// The number of a text that tells what isn't done: a "!" stands behind its name in the .messages file. say()
// and refuseAnswer() take it, and a script learns of it; it can't be printed as plain news.
#pragma once

struct FailureText {
    unsigned message = 0;

    explicit operator bool() const { return message != 0; }
    bool operator==(const FailureText&) const = default;
};
