#include <chrono>
#include <cwchar>
#include <future>
#include <memory>
#include <optional>

#include "pal/FileSystem.h"
#include "pal/Settings.h"
#include "pal/tasks.h"
#include "pal/workers.h"
#include "reporting/companion_programs.h"
#include "reporting/event_metadata.h"
#include "reporting/folder_identity.h"
#include "reporting/ICollabGraphServices.h"
#include "runtime/utf8.h"
#include "runtime/ZrRxVariable.h"
#include "runtime/ZrRxVariableOverrule.h"
#include "runtime/ZrRxVariablesDictionary.h"
#include "variables/system_variables.h"

namespace FileSystem = Quenlark::Zorvexa::PAL::FileSystem;
namespace Settings = Quenlark::Zorvexa::PAL::Settings;

namespace
{
constexpr wchar_t Section[] = L"Tolvan", CommonFolder[] = L"CommonFolder";

ZrString ownFolder()
{
    return getSysVarString(L"LOCALROOTPREFIX").trimRight(L"/") + L"/Trailwise";
}

// The user's, else the machine's.
ZrString placeOf(const wchar_t* setting, const wchar_t* usualName)
{
    const ZrString usual = ownFolder() + L"/" + usualName;
    return Settings::read().roaming(Section).getString(
        setting, Settings::getProductSettingsString(Section, setting, usual));
}

// TRAILWISEPATH is where the common folder lies.
class ZrTolvanSysvar : public ZrRxVariableReactor, public ZrRxVariableOverruleStr
{
public:
    explicit ZrTolvanSysvar(std::function<void(const ZrString&)> follow) : m_follow(std::move(follow))
    {
        if (ZrRxVariable* const variable = ZrRxVariablesDictionary::get()->getVariable(Name))
            variable->addReactor(this);
        zrrxRegisterVariableOverrule(Name, this);
    }
    ~ZrTolvanSysvar() override
    {
        zrrxUnregisterVariableOverrule(Name);
        if (ZrRxVariable* const variable = ZrRxVariablesDictionary::get()->getVariable(Name))
            variable->removeReactor(this);
    }

private:
    static constexpr wchar_t Name[] = L"TRAILWISEPATH";

    Zorv::ErrorStatus subGetValue(wchar_t*& value) const override
    {
        value = ::wcsdup(placeOf(CommonFolder, L"Common").c_str());
        return Zorv::eOk;
    }
    void changing(const ZrRxVariable*, ZrRxVariableChangingEventArgs& change) override
    {
        ZrString folder = ZrString(change.newValue().value.stringValue).trim();
        if (folder.size() > 1 && folder.starts_with(L"\"") && folder.ends_with(L"\""))
            folder = folder.substr(1, folder.size() - 2); // it was dragged here
        resbuf value{};
        value.restype = RTSTR;
        value.value.stringValue = const_cast<wchar_t*>(folder.c_str()); // it is copied
        if (FileSystem::is_directory(folder))
            change.setNewValue(value);
        else
            change.veto();
    }
    void changed(const ZrRxVariable*, const ZrRxVariableChangedEventArgs& change) override
    {
        const ZrString folder = change.newValue().value.stringValue;
        Settings::write().roaming(Section).setString(CommonFolder, folder);
        m_follow(folder);
    }

    std::function<void(const ZrString&)> m_follow;
};

// A folder on a machine that no longer answers must not keep the program from ending.
bool finish(std::unique_ptr<zr::SerialQueue>& queue)
{
    constexpr std::chrono::seconds longestWait{3};
    const auto isDone = std::make_shared<std::promise<void>>();
    queue->add([isDone] { isDone->set_value(); });
    const bool finished = isDone->get_future().wait_for(longestWait) == std::future_status::ready;
    if (!finished)
        static_cast<void>(queue.release()); // its thread still uses it
    queue = std::make_unique<zr::SerialQueue>();
    return finished;
}

class ZrDesktopCollabServicesMgr final : public ICollabGraphServices
{
public:
    bool isTolvanCollabGraphEnabled() const override { return getSysVarInt(L"TRAILWISESUPPORT") != 0; }
    TrailwiseLANSettings getSettings() const override
    {
        return {placeOf(CommonFolder, L"Common"), placeOf(L"EventsToPost", L"EventsToPost"),
                placeOf(L"DbFilePath", L"Tolvan.db"), placeOf(L"CsvFolder", L"CSV")};
    }
    ZrString savedVersions() const override { return ownFolder() + L"/SavedVersions"; }

    bool startServices() override
    {
        if (!m_folderVariable)
            m_folderVariable.emplace([this](const ZrString& folder) { moveTo(folder); });
        if (!isTolvanCollabGraphEnabled() || !areThereCompanions())
            return false;
        logEventInvoker([places = getSettings()] {
            FileSystem::create_directories(places.commonFolder);
            FileSystem::create_directories(places.eventsToPost);
            readFolderIdentity(places.commonFolder);
            zr::callOnMainThread([places] { startCompanions(places); });
        });
        return true;
    }

    // Companions go on: other programs of this user may need them, and they end when nobody does.
    void endServices() override
    {
        m_folderVariable.reset();
        if (finish(m_writer)) {
            finish(m_requests);
        } else { // what is still to be written may lead to requests
            static_cast<void>(m_requests.release());
            m_requests = std::make_unique<zr::SerialQueue>();
        }
    }

    void logEventInvoker(std::function<void()> task) override { m_writer->add(std::move(task)); }

    void syncNow() override
    {
        m_writer->add([requests = m_requests.get()] {
            requests->add([] { tellCompanions("PUT", "syncState", "{\"syncState\": 2}"); });
        });
    }

private:
    void moveTo(const ZrString& folder)
    {
        if (isTolvanCollabGraphEnabled())
            m_requests->add([folder] {
                readFolderIdentity(folder);
                tellCompanions("PATCH", "config", zr::toUtf8(onOneLine({{L"folder", folder}})));
            });
    }

    std::optional<ZrTolvanSysvar> m_folderVariable;
    std::unique_ptr<zr::SerialQueue> m_writer = std::make_unique<zr::SerialQueue>();
    std::unique_ptr<zr::SerialQueue> m_requests = std::make_unique<zr::SerialQueue>(); // may take long
};
} // namespace

ICollabGraphServices& localActivityServices()
{
    static ZrDesktopCollabServicesMgr services;
    return services;
}
