// Parsing gtest.h costs a second a source.
#pragma once

#include <gtest/gtest.h>

#include <memory>
#include <string>
#include <vector>

#include "runtime/utf8.h"

inline void PrintTo(const ZrString& text, std::ostream* out)
{
    *out << '"' << zr::toUtf8(text) << '"';
}
