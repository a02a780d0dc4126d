// Reads XML files from front to back.
#pragma once

#include <functional>
#include <map>
#include <string>

namespace zr
{
using XmlAttributes = std::map<std::string, std::string>;

// Calls back at the start of each element. False when the file can't be read or breaks off; what came before
// was told.
bool readXml(const wchar_t* path,
             const std::function<void(const std::string& element, const XmlAttributes& attributes)>& start);
} // namespace zr
