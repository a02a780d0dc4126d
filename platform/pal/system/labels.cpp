/*
 * Reads a file's extended attributes into a map from name to value and writes such a map back.
 */
#include "pal/FileSystem.h"
#include "runtime/utf8.h"

#include <algorithm>
#include <sys/xattr.h>

namespace zr
{
namespace
{
// Calls that tell the size first and then fill.
template <class Call> std::string filled(Call call)
{
    const ssize_t size = call(nullptr, 0);
    std::string text(static_cast<std::size_t>(std::max<ssize_t>(size, 0)), '\0');
    // An attribute that grew between the two calls makes the second fail with -1, which becomes an
    // empty text.
    const ssize_t written = text.empty() ? 0 : call(text.data(), text.size());
    text.resize(static_cast<std::size_t>(std::max<ssize_t>(written, 0)));
    return text;
}
} // namespace

FileLabels labelsOf(const wchar_t* path)
{
    const std::string file = toUtf8(path);
    const std::string names =
        filled([&](char* to, std::size_t size) { return listxattr(file.c_str(), to, size); });
    FileLabels labels;
    // The names lie one after the other, each with its own NUL: for "user.a\0user.b\0" place goes
    // 0, 7, 14.
    for (std::size_t place = 0; place < names.size();) {
        const std::string name = names.c_str() + place;
        labels[name] = filled(
            [&](char* to, std::size_t size) { return getxattr(file.c_str(), name.c_str(), to, size); });
        place += name.size() + 1;
    }
    return labels;
}

void setLabels(const wchar_t* path, const FileLabels& labels)
{
    const std::string file = toUtf8(path);
    // Labels that the file has beyond these stay.
    for (const auto& [name, value] : labels)
        setxattr(file.c_str(), name.c_str(), value.data(), value.size(), 0);
}
} // namespace zr
