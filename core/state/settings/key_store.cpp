#include "settings/key_store.h"

#include <algorithm>

#include "settings/value_text.h"

bool ConfigurationValue::isComment() const
{
    return name.size() > 1 && name.front() == L'[' &&
           std::all_of(name.begin() + 1, name.end(), [](wchar_t c) { return c >= L'0' && c <= L'9'; });
}

ConfigurationKey::ConfigurationKey(const wchar_t* name, ConfigurationKey* parent)
    : m_name(name), m_parent(parent)
{
}

ConfigurationKey* ConfigurationKey::find(const ZrString& path)
{
    if (path.empty())
        return this;
    const auto end = std::min(path.find(L'/'), path.size());
    const ZrString first = path.substr(0, end);
    for (const auto& key : m_keys)
        if (key->m_name.equalsNoCase(first))
            return key->find(path.substr(std::min(end + 1, path.size())));
    return nullptr;
}

ConfigurationKey& ConfigurationKey::make(const ZrString& path)
{
    if (path.empty())
        return *this;
    const auto end = std::min(path.find(L'/'), path.size());
    const ZrString first = path.substr(0, end);
    ConfigurationKey* key = find(first);
    if (!key)
        key = m_keys.emplace_back(std::make_unique<ConfigurationKey>(first, this)).get();
    return key->make(path.substr(std::min(end + 1, path.size())));
}

void ConfigurationKey::remove(const ZrString& name)
{
    if (std::erase_if(m_keys, [&](const auto& key) { return key->m_name.equalsNoCase(name); }))
        markChanged();
}

void ConfigurationKey::forget(const ZrString& name)
{
    std::erase_if(m_keys, [&](const auto& key) { return key->m_name.equalsNoCase(name); });
}

void ConfigurationKey::clear()
{
    m_keys.clear();
    m_values.clear();
    m_isChanged = false;
}

ConfigurationData* ConfigurationKey::data(const wchar_t* name)
{
    const auto found = std::ranges::find_if(
        m_values, [&](const ConfigurationValue& value) { return value.name.equalsNoCase(name); });
    return found == m_values.end() ? nullptr : &found->data;
}

void ConfigurationKey::set(const wchar_t* name, const ConfigurationData& data)
{
    ConfigurationData* const before = this->data(name);
    if (before && *before == data)
        return;
    if (before)
        *before = data;
    else
        m_values.push_back({name, data});
    if (*name != L'[') // such values tell about the file and aren't worth writing it
        markChanged();
}

void ConfigurationKey::removeValue(const wchar_t* name)
{
    if (std::erase_if(m_values, [&](const auto& value) { return value.name.equalsNoCase(name); }) &&
        *name != L'[')
        markChanged();
}

void ConfigurationKey::markChanged()
{
    for (ConfigurationKey* key = this; key; key = key->m_parent)
        key->m_isChanged = true;
}

void ConfigurationKey::setUnchanged()
{
    m_isChanged = false;
    for (const auto& key : m_keys)
        key->setUnchanged();
}

void ConfigurationKey::beginReading()
{
    m_isSeen = !m_parent;
    for (ConfigurationValue& value : m_values)
        value.isSeen = false;
    for (const auto& key : m_keys)
        key->beginReading();
}

void ConfigurationKey::see(const wchar_t* name, const ConfigurationData& data)
{
    for (ConfigurationKey* key = this; key; key = key->m_parent)
        key->m_isSeen = true;
    if (!name)
        return;
    ConfigurationData* const before = this->data(name);
    if (!before) {
        m_values.push_back({name, data, true});
        return;
    }
    // It keeps its type where the text fits.
    ConfigurationData text = data;
    *before = convert(text, *before) ? text : data;
    std::ranges::find_if(m_values, [&](const auto& value) { return &value.data == before; })->isSeen = true;
}

void ConfigurationKey::endReading()
{
    std::erase_if(m_values, [](const ConfigurationValue& value) { return !value.isSeen; });
    std::erase_if(m_keys, [](const auto& key) { return !key->m_isSeen; });
    for (const auto& key : m_keys)
        key->endReading();
}

bool ConfigurationKey::convert(ConfigurationData& data, const ConfigurationData& like)
{
    if (data.index() == like.index())
        return true;
    if (std::holds_alternative<ZrString>(like)) {
        data = textOfValue(data);
        return true;
    }
    const ZrString* const text = std::get_if<ZrString>(&data);
    return text && valueFromText(*text, like, data);
}
