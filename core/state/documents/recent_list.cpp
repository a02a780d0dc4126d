#include "documents/recent_documents.h"

#include "application/ZrApAppImp.h"
#include "settings/preferences.h"

struct ZrApRecentDocumentListImp::Entries {
    ZrString section;
    ZrString valueFormat; // with the number of the entry
    std::size_t capacity;
    bool isLoaded = false;
    std::vector<ZrString> paths; // the newest first

    void load()
    {
        if (std::exchange(isLoaded, true))
            return;
        for (std::size_t i = 1; i <= capacity; ++i) {
            const ZrString path = GetRegistryProfileString(section, name(i), L"", false);
            if (path.empty())
                break;
            paths.push_back(path);
        }
    }
    ZrString name(std::size_t number) const
    {
        return ZrString::format(valueFormat, static_cast<int>(number));
    }
    void forget(const wchar_t* path)
    {
        std::erase_if(paths, [&](const ZrString& each) { return each.equalsNoCase(path); });
    }
};

ZrApRecentDocumentListImp::ZrApRecentDocumentListImp(const wchar_t* section, const wchar_t* valueFormat,
                                                     int capacity)
    : m_entries(new Entries{section, valueFormat, static_cast<std::size_t>(capacity), false, {}})
{
}

ZrApRecentDocumentListImp::~ZrApRecentDocumentListImp() = default;

void ZrApRecentDocumentListImp::ReadList()
{
    m_entries->load();
}

void ZrApRecentDocumentListImp::WriteList()
{
    if (!m_entries->isLoaded)
        return;
    std::size_t number = 0;
    for (const ZrString& path : m_entries->paths)
        WriteRegistryProfileString(m_entries->section, m_entries->name(++number), path, false);
    if (number < m_entries->capacity)
        WriteRegistryProfileString(m_entries->section, m_entries->name(number + 1), L"",
                                   false); // ends the list
}

void ZrApRecentDocumentListImp::EraseList()
{
    m_entries->load();
    m_entries->paths.clear();
    WriteList();
}

void ZrApRecentDocumentListImp::Add(const wchar_t* path, bool)
{
    if (m_suppressed || !path || !*path)
        return;
    m_entries->load();
    m_entries->forget(path);
    m_entries->paths.insert(m_entries->paths.begin(), path);
    if (m_entries->paths.size() > m_entries->capacity)
        m_entries->paths.pop_back();
}

void ZrApRecentDocumentListImp::Remove(const wchar_t* path)
{
    m_entries->load();
    m_entries->forget(path);
}

void ZrApRecentDocumentListImp::OnClose(const wchar_t*) {}

int ZrApRecentDocumentListImp::GetCount()
{
    m_entries->load();
    return static_cast<int>(m_entries->paths.size());
}

const wchar_t* ZrApRecentDocumentListImp::path(int index)
{
    return index >= 0 && index < GetCount() ? m_entries->paths[static_cast<std::size_t>(index)].c_str()
                                            : nullptr;
}

// --- The application's ---

namespace
{

template <class Call> void ofApplication(const Call& call)
{
    ZrApAppImp* application = ZrApAppImp::theApp();
    if (ZrApRecentDocumentListImp* list = application ? application->getRecentDocs() : nullptr)
        call(*list);
}

} // namespace

void ZrApRecentDocument::add(const wchar_t* path, bool closed)
{
    ofApplication([&](ZrApRecentDocumentListImp& list) { list.Add(path, closed); });
}

void ZrApRecentDocument::remove(const wchar_t* path)
{
    ofApplication([&](ZrApRecentDocumentListImp& list) { list.Remove(path); });
}

void ZrApRecentDocument::load()
{
    ofApplication([](ZrApRecentDocumentListImp& list) { list.ReadList(); });
}

void ZrApRecentDocument::save()
{
    ofApplication([](ZrApRecentDocumentListImp& list) { list.WriteList(); });
}

void ZrApRecentDocument::onClose(const wchar_t* path)
{
    ofApplication([&](ZrApRecentDocumentListImp& list) { list.OnClose(path); });
}

void ZrApRecentDocument::setSuppressFileMRU(bool suppress)
{
    ofApplication([&](ZrApRecentDocumentListImp& list) { list.suppress(suppress); });
}

void zredSuppressFileMRU(bool suppress)
{
    ZrApRecentDocument::setSuppressFileMRU(suppress);
}

void registerRecentDocumentClasses() {}
