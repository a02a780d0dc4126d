#include <algorithm>
#include <array>
#include <cstdio>
#include <cwchar>
#include <filesystem>
#include <string_view>

#include "application/class_queue.h"
#include "application/messages.h"
#include "application/ZrApAppImp.h"
#include "documents/lock_owner.h"
#include "documents/message_names.h"
#include "documents/private/recent_notices.h"
#include "pal/FileSystem.h"
#include "pal/Settings.h"
#include "runtime/utf8.h"
#include "runtime/ZrRxClass.h"
#include "settings/internet_files.h"
#include "settings/preference_block.h"

namespace Settings = Quenlark::Zorvexa::PAL::Settings;

ZR_RX_QUEUED_CLASS(ZrApRecentDocument, L"ZrRxObject", nullptr)

std::optional<bool> ZrApRecentDocument::execute(bool, const wchar_t*)
{
    return {};
}

// --- A drawing ---

namespace
{
// Files begin with the name of their format.
constexpr struct {
    std::string_view start;
    unsigned message;
} formats[] = {
    {"ZR1012", Message::FormatOf13}, {"ZR1014", Message::FormatOf14}, {"ZR1015", Message::FormatOf15},
    {"ZR1018", Message::FormatOf18}, {"ZR1021", Message::FormatOf21}, {"ZR701a", Message::FormatOf21},
    {"ZR1024", Message::FormatOf24}, {"ZR802", Message::FormatOf24},  {"ZR1027", Message::FormatOf27},
    {"ZR901", Message::FormatOf27},  {"ZR1032", Message::FormatOf32}, {"ZR111", Message::FormatOf32}};

ZrString formatOf(const ZrString& path)
{
    std::array<char, 6> start{};
    const std::string name = zr::toUtf8(path);
    std::error_code none;
    if (!std::filesystem::is_regular_file(name, none))
        return {}; // a pipe that took its name would keep us waiting
    const std::unique_ptr<std::FILE, int (*)(std::FILE*)> file(std::fopen(name.c_str(), "rb"), std::fclose);
    const std::size_t length = file ? std::fread(start.data(), 1, start.size(), file.get()) : 0;
    const std::string_view read(start.data(), length);
    const auto* const known =
        std::ranges::find_if(formats, [&](const auto& format) { return read.starts_with(format.start); });
    return known == std::end(formats) ? ZrString() : rcCoreMsg(known->message);
}
} // namespace

class ZrApImpRecentDocument : public ZrApRecentDocument
{
    ZR_RX_MEMBERS(ZrApImpRecentDocument)

public:
    const ZrString& path() const override { return m_path; }
    ZrString version() const override { return formatOf(localFile); }
    ZrString currentlyOpenBy() const override
    {
        ZrString user;
        zredGetWhoHasInfo(localFile, &user, nullptr, nullptr);
        return user;
    }
    ZrDbDate openedTime() const override { return m_opened; }
    bool isPinned() const override { return m_isPinned; }
    void pin(bool pinned) override
    {
        if (std::exchange(m_isPinned, pinned) != pinned)
            RecentNotices::tell(*this, &ZrApRecentDocumentReactor::documentPinStateChanged);
    }
    bool isClosed() const override { return m_isClosed; }
    void close(bool closed) override { m_isClosed = closed; }
    bool load(const wchar_t* path, const ZrDbDate& opened) override
    {
        m_path = path;
        m_opened = opened;
        return true;
    }

    ZrString localFile; // the copy of one that lies on the net; else the same

private:
    ZrString m_path;
    ZrDbDate m_opened;
    bool m_isPinned = false;
    bool m_isClosed = true;
};
ZR_RX_QUEUED_CLASS(ZrApImpRecentDocument, L"ZrApRecentDocument", zrrxInstantiateClass<ZrApImpRecentDocument>)

namespace
{
ZrString shownPath(const ZrString& path)
{
    ZrString address;
    return !tmpVerify(path) && CProxyInet::GetProxyInet()->IsRemoteFile(path, address) && !address.empty()
               ? address
               : path;
}

// --- In the profile ---

// Seconds and, behind a point, milliseconds: ".5" are five.
ZrString timeText(const ZrDbDate& time)
{
    return ZrString::format(L"%s.%d", std::to_wstring(time.getTime()), time.millisecond());
}

ZrDbDate timeIn(const ZrString& text)
{
    wchar_t* end = nullptr;
    const long long seconds = std::wcstoll(text, &end, 10);
    const long milliseconds = *end == L'.' ? std::wcstol(end + 1, nullptr, 10) : 0;
    ZrDbDate time;
    time.setTime(std::max(seconds, 0LL));
    return {time.julianDay(), time.milliseconds() + static_cast<int>(std::clamp(milliseconds, 0L, 999L))};
}

std::unique_ptr<ZrApRecentDocument> readEntry(const Settings::Container& values, const ZrString& number,
                                              const ZrString& path)
{
    std::unique_ptr<ZrRxObject> made(
        zrrxCreate(values.getString(L"Class" + number, L"ZrApImpRecentDocument")));
    auto* const entry = ZrApRecentDocument::cast(made.get());
    if (!entry || !entry->load(path, timeIn(values.getString(L"FileTime" + number, L""))))
        return nullptr;
    made.release();
    if (auto* const drawing = ZrApImpRecentDocument::cast(entry))
        drawing->localFile = values.getString(L"LocalFile" + number, path);
    entry->pin(values.getUInt32(L"FilePinned" + number, 0) != 0);
    return std::unique_ptr<ZrApRecentDocument>(entry);
}

void writeEntry(Settings::Container& values, const ZrString& number, const ZrApRecentDocument& entry)
{
    const auto* const drawing = ZrApImpRecentDocument::cast(&entry);
    if (drawing && drawing->localFile != entry.path())
        values.setString(L"LocalFile" + number, drawing->localFile);
    values.setUInt32(L"FilePinned" + number, entry.isPinned());
    values.setString(L"FileTime" + number, timeText(entry.openedTime()));
    values.setString(L"Class" + number, entry.isA()->name());
}
} // namespace

// "Z$R" and a hexadecimal number.
bool tmpVerify(const wchar_t* path)
{
    const std::wstring_view whole = path ? path : L"";
    const std::wstring_view name = whole.substr(whole.find_last_of(L"/\\:") + 1);
    return name.size() > 3 && std::towupper(name[0]) == L'Z' && name[1] == L'$' &&
           std::towupper(name[2]) == L'R' && std::iswxdigit(name[3]);
}

// --- The list ---

ZrApRecentDocumentListImp::ZrApRecentDocumentListImp(const wchar_t* section, const wchar_t* valueFormat,
                                                     int capacity)
    : m_section(section), m_valueFormat(valueFormat), m_capacity(static_cast<std::size_t>(capacity))
{
}

ZrApRecentDocumentListImp::~ZrApRecentDocumentListImp() = default;

ZrString ZrApRecentDocumentListImp::name(std::size_t index) const
{
    return ZrString::format(m_valueFormat, static_cast<int>(index + 1));
}

// What nobody can make any more is left out, and those behind it stay.
void ZrApRecentDocumentListImp::ReadList()
{
    if (std::exchange(m_isLoaded, true))
        return;
    const Settings::Container values = Settings::read().currentProfile(m_section);
    for (std::size_t i = 0; values.good() && i < m_capacity; ++i) {
        const ZrString path = values.getString(name(i), L"");
        if (path.empty())
            break;
        if (auto entry = readEntry(values, ZrString::format(L"%d", static_cast<int>(i + 1)), path))
            m_entries.push_back(std::move(entry));
    }
}

void ZrApRecentDocumentListImp::WriteList()
{
    if (!m_isLoaded)
        return;
    Settings::Change change;
    Settings::write().currentProfile(L"").removeKey(m_section);
    Settings::Container values = Settings::write().currentProfile(m_section);
    for (std::size_t i = 0; i < m_entries.size(); ++i) {
        values.setString(name(i), m_entries[i]->path());
        writeEntry(values, ZrString::format(L"%d", static_cast<int>(i + 1)), *m_entries[i]);
    }
    change.commit();
}

void ZrApRecentDocumentListImp::EraseList()
{
    m_isLoaded = true;
    m_entries.clear();
    WriteList();
}

void ZrApRecentDocumentListImp::Add(const wchar_t* path, bool closed)
{
    if (m_suppressed || !path || !*path)
        return;
    auto drawing = std::make_unique<ZrApImpRecentDocument>();
    drawing->localFile = path;
    drawing->load(shownPath(path), {});
    Add(std::move(drawing), closed);
}

void ZrApRecentDocumentListImp::Add(std::unique_ptr<ZrApRecentDocument> document, bool closed)
{
    if (m_suppressed || !document)
        return;
    ReadList();
    const ZrString path = document->path();
    const auto known = find(path);
    const bool isNew = known == m_entries.end();
    if (isNew) {
        if (!makeRoom())
            return;
        m_entries.insert(m_entries.begin(), std::move(document));
    } else
        std::rotate(m_entries.begin(), known, known + 1);

    ZrApRecentDocument& first = *m_entries.front();
    first.load(path, ZrDbDate(ZrDbDate::kUniversalNow));
    first.close(closed);
    auto* const drawing = ZrApImpRecentDocument::cast(&first);
    if (const auto* const given = ZrApImpRecentDocument::cast(document.get()); drawing && given)
        drawing->localFile = given->localFile;
    RecentNotices::tell(first, isNew ? &ZrApRecentDocumentReactor::documentAdded
                                     : &ZrApRecentDocumentReactor::documentMovedToFront);
}

// The oldest one that isn't pinned goes. False: all are.
bool ZrApRecentDocumentListImp::makeRoom()
{
    if (m_entries.size() < m_capacity)
        return true;
    const auto oldest = std::find_if(m_entries.rbegin(), m_entries.rend(),
                                     [](const auto& each) { return !each->isPinned(); });
    if (oldest == m_entries.rend())
        return false;
    remove(oldest.base() - 1);
    return true;
}

void ZrApRecentDocumentListImp::remove(Entries::iterator entry)
{
    std::unique_ptr<ZrApRecentDocument> removed = std::move(*entry);
    m_entries.erase(entry);
    RecentNotices::tellRemoved(std::move(removed));
}

// Capitals are no difference, unless both files are there.
static bool isSameDrawing(const ZrString& one, const ZrString& other)
{
    namespace FileSystem = Quenlark::Zorvexa::PAL::FileSystem;
    return one.equalsNoCase(other) && (one == other || !FileSystem::exists(one) ||
                                       !FileSystem::exists(other) || FileSystem::equivalent(one, other));
}

ZrApRecentDocumentListImp::Entries::iterator ZrApRecentDocumentListImp::find(const wchar_t* path)
{
    return std::ranges::find_if(m_entries,
                                [&](const auto& each) { return isSameDrawing(each->path(), path); });
}

void ZrApRecentDocumentListImp::Remove(const wchar_t* path)
{
    ReadList();
    if (const auto known = find(shownPath(path)); known != m_entries.end())
        remove(known);
}

void ZrApRecentDocumentListImp::OnClose(const wchar_t* path)
{
    if (ZrApRecentDocument* const known = GetRecentDocument(path)) {
        known->close(true);
        RecentNotices::tell(*known, &ZrApRecentDocumentReactor::documentClosed);
    }
}

int ZrApRecentDocumentListImp::GetCount()
{
    ReadList();
    return static_cast<int>(m_entries.size());
}

ZrApRecentDocument* ZrApRecentDocumentListImp::GetRecentDocument(int index)
{
    return index >= 0 && index < GetCount() ? m_entries[static_cast<std::size_t>(index)].get() : nullptr;
}

ZrApRecentDocument* ZrApRecentDocumentListImp::GetRecentDocument(const wchar_t* path)
{
    const auto known = find(path ? path : L"");
    return known == m_entries.end() ? nullptr : known->get();
}

// --- The application's ---

namespace
{
ZrApRecentDocumentListImp* listOfApplication()
{
    ZrApAppImp* const application = ZrApAppImp::theApp();
    return application ? application->getRecentDocs() : nullptr;
}

template <class Call> void ofApplication(const Call& call)
{
    if (ZrApRecentDocumentListImp* const list = listOfApplication())
        call(*list);
}

// At once: a session that is ended from outside never gets to its end.
void keep(ZrApRecentDocumentListImp& list)
{
    if (prefs().MRUFilesToList > 0)
        list.WriteList();
}
} // namespace

void ZrApRecentDocument::add(const wchar_t* path, bool closed)
{
    ofApplication([&](ZrApRecentDocumentListImp& list) {
        list.Add(path, closed);
        keep(list);
    });
}

void ZrApRecentDocument::add(std::unique_ptr<ZrApRecentDocument> document, bool closed)
{
    ofApplication([&](ZrApRecentDocumentListImp& list) {
        list.Add(std::move(document), closed);
        keep(list);
    });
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

void ZrApRecentDocument::clear()
{
    ofApplication([](ZrApRecentDocumentListImp& list) { list.EraseList(); });
}

void ZrApRecentDocument::onClose(const wchar_t* path)
{
    ofApplication([&](ZrApRecentDocumentListImp& list) { list.OnClose(path); });
}

void ZrApRecentDocument::setSuppressFileMRU(bool suppress)
{
    ofApplication([&](ZrApRecentDocumentListImp& list) { list.suppress(suppress); });
}

ZrApRecentDocument* ZrApRecentDocument::fromPath(const wchar_t* path)
{
    ZrApRecentDocumentListImp* const list = listOfApplication();
    return list ? list->GetRecentDocument(path) : nullptr;
}

ZrApRecentDocumentIterator::ZrApRecentDocumentIterator(bool isLimited)
{
    constexpr int mostOfAll = 256;
    int pinned = 0;
    ofApplication([&](ZrApRecentDocumentListImp& list) {
        for (int i = 0; i < list.GetCount(); ++i)
            pinned += list.GetRecentDocument(i)->isPinned();
    });
    m_unpinnedLeft = isLimited ? std::max(prefs().MRUFilesToAppMenu - pinned, 0) : mostOfAll;
    step();
}

void ZrApRecentDocumentIterator::step()
{
    ZrApRecentDocumentListImp* const list = listOfApplication();
    do
        m_document = list ? list->GetRecentDocument(++m_index) : nullptr;
    while (m_document && !m_document->isPinned() && m_unpinnedLeft-- <= 0);
}
