// What the functions for applications have in common.
#pragma once

#include <algorithm>

#include "runtime/resbuf.h"
#include "runtime/ZrString.h"

// Into a buffer of so many characters. What doesn't fit is cut: ListStatus::Truncated.
inline int copyResult(int status, const ZrString& text, wchar_t* buffer, std::size_t size)
{
    if (!buffer || size == 0)
        return ListStatus::Error;
    *buffer = L'\0';
    if (status != ListStatus::Normal)
        return status;
    const std::size_t fitting = std::min(text.size(), size - 1);
    *std::copy_n(text.c_str(), fitting, buffer) = L'\0';
    return fitting < text.size() ? ListStatus::Truncated : ListStatus::Normal;
}
