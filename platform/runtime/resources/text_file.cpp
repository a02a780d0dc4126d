/*
 * Reads a module's file of texts, with a translation laid over it, and hands out single texts.
 * find builds each file once and keeps it; its index holds views into the raw bytes, and a text is
 * unescaped when first asked for. After construction only the two caches change, and m_mutex
 * guards those.
 */
#include "runtime/resources/text_file.h"

#include "runtime/hooks.h"
#include "runtime/install.h"
#include "runtime/utf8.h"

#include <algorithm>
#include <fstream>
#include <memory>
#include <sstream>

namespace
{

bool readFile(const std::string& path, std::string& bytes)
{
    const std::ifstream file(path, std::ios::binary);
    if (!file)
        return false;
    std::ostringstream all;
    all << file.rdbuf();
    bytes = all.str();
    return true;
}

// A backslash before n becomes a line break, before another character it just falls away, and at
// the very end it stays.
ZrString unescaped(std::string_view escaped)
{
    std::string plain;
    plain.reserve(escaped.size());
    for (std::size_t i = 0; i < escaped.size(); ++i) {
        if (escaped[i] != '\\' || i + 1 == escaped.size())
            plain += escaped[i];
        else
            plain += escaped[++i] == 'n' ? '\n' : escaped[i];
    }
    return zr::fromUtf8(std::string_view(plain));
}

} // namespace

ZrRxTextFile::ZrRxTextFile(std::string texts, std::string translation)
    : m_texts(std::move(texts)), m_translation(std::move(translation))
{
    // The translation comes second, since a later line replaces an earlier one with the same key.
    // The views point into the two members, which must therefore never change.
    index(m_texts);
    index(m_translation);
}

void ZrRxTextFile::index(std::string_view rest)
{
    while (!rest.empty()) {
        const std::string_view line = rest.substr(0, rest.find('\n'));
        // The first tab ends the key, and further ones belong to the text; a line without one is
        // skipped.
        if (const std::size_t tab = line.find('\t'); tab != std::string_view::npos)
            m_escaped.insert_or_assign(line.substr(0, tab), line.substr(tab + 1));
        rest.remove_prefix(std::min(line.size() + 1, rest.size()));
    }
}

const ZrRxTextFile* ZrRxTextFile::find(const ZrString& moduleName)
{
    static std::mutex mutex;
    static std::unordered_map<ZrString, std::unique_ptr<ZrRxTextFile>, zr::FoldedKey, zr::FoldedKey> files;
    const ZrString name = zr::fold(moduleName.substr(0, moduleName.rfind(L'.')));
    if (name.empty() || name.find(L'/') != ZrString::npos)
        return nullptr;

    const std::lock_guard lock(mutex);
    // A missing file leaves an empty slot here, which the next call tries to fill again.
    auto& file = files[name];
    if (file)
        return file.get();
    const std::string stem = zr::toUtf8(zr::installFolder() + L"/share/zorv/" + name);
    std::string texts, translation;
    if (!readFile(stem + ".texts", texts))
        return nullptr; // it may come later
    if (zrrxHooks().productLanguage)
        readFile(stem + '.' + zr::toUtf8(zrrxHooks().productLanguage()) + ".texts", translation);
    file.reset(new ZrRxTextFile(std::move(texts), std::move(translation)));
    return file.get();
}

bool ZrRxTextFile::load(const wchar_t* key, ZrString& text) const
{
    const auto escaped = m_escaped.find(zr::toUtf8(key));
    if (escaped == m_escaped.end())
        return false;
    const std::lock_guard lock(m_mutex);
    // The key is the view from m_escaped, as the bytes behind it outlive the call.
    const auto [read, isFirst] = m_read.try_emplace(escaped->first);
    if (isFirst)
        read->second = unescaped(escaped->second);
    text = read->second;
    return true;
}

bool ZrRxTextFile::load(unsigned number, ZrString& text) const
{
    {
        const std::lock_guard lock(m_mutex);
        if (const auto read = m_numbered.find(number); read != m_numbered.end()) {
            if (read->second)
                text = *read->second;
            return read->second.has_value();
        }
    }
    // Runs without the lock, because load by key takes the same mutex, which one thread must not
    // lock twice.
    const bool isThere = load(std::to_wstring(number).c_str(), text);
    const std::lock_guard lock(m_mutex);
    // A missing number is remembered too; if another thread was faster, its equal entry stays.
    m_numbered.try_emplace(number, isThere ? std::optional(text) : std::nullopt);
    return isThere;
}

std::vector<ZrString> ZrRxTextFile::keysWith(const ZrString& beginning) const
{
    const std::string wanted = zr::toUtf8(beginning);
    std::vector<ZrString> keys;
    for (const auto& [key, text] : m_escaped)
        if (key.starts_with(wanted))
            keys.push_back(zr::fromUtf8(key));
    std::sort(keys.begin(), keys.end()); // std::ranges would compare where the texts lie
    return keys;
}
