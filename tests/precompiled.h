// Parsing gtest.h costs a second a source.
#pragma once

#include <gtest/gtest.h>

#include <algorithm>
#include <array>
#include <chrono>
#include <cmath>
#include <filesystem>
#include <fstream>
#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <sstream>
#include <string>
#include <unordered_map>
#include <variant>
#include <vector>

#include "runtime/utf8.h"

// gtest uses this to print a ZrString in a failed check, as quoted UTF-8 text instead of its raw
// form or its single characters.
inline void PrintTo(const ZrString& text, std::ostream* out)
{
    *out << '"' << zr::toUtf8(text) << '"';
}
