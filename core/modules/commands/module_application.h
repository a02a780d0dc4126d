// What parts of the core that are built like modules stand on: texts of their own, classes and a service that
// go at the end, a module that is loaded with them, and data for each open drawing.
#pragma once

#include <map>
#include <memory>
#include <vector>

#include "documents/ZrApDocManager.h"
#include "runtime/status.h"
#include "runtime/ZrString.h"

class ZrRxClass;

// A file of texts, loaded when it is first asked for.
class ResDll
{
public:
    ResDll() = default;
    ~ResDll() { setFileName(L""); }
    ResDll(const ResDll&) = delete;
    ResDll& operator=(const ResDll&) = delete;

    void setFileName(const ZrString& name);
    void* hInstance(); // null: no name, or no such file

private:
    void* m_handle = nullptr;
    ZrString m_name;
};

// One further module at a time.
class ZrxModuleLoader
{
public:
    ZrxModuleLoader() = default;
    ~ZrxModuleLoader() { cleanup(); }
    ZrxModuleLoader(const ZrxModuleLoader&) = delete;
    ZrxModuleLoader& operator=(const ZrxModuleLoader&) = delete;

    // eNotLoaded: it can't be. eNothingYet: for an empty name. The module that is there already stays.
    Zorv::ErrorStatus setFileName(const ZrString& name);
    const ZrString& fileName() const { return m_name; }
    void cleanup();

private:
    ZrString m_name;
    Zorv::ErrorStatus m_status = Zorv::eNothingYet;
};

class RxBaseApplication
{
public:
    RxBaseApplication() = default;
    virtual ~RxBaseApplication();
    RxBaseApplication(const RxBaseApplication&) = delete;
    RxBaseApplication& operator=(const RxBaseApplication&) = delete;

    // Once. Both names may be empty. eKeyExists: the service name is taken.
    Zorv::ErrorStatus initialize(void* module, const ZrString& resourceName, const ZrString& serviceName);
    Zorv::ErrorStatus initializeDll(const ZrString& name);
    virtual void cleanup();

    void addRxClass(ZrRxClass** stored) { m_classes.push_back(stored); } // deleted at the end
    void clearRxClasses();                                               // the last one first

private:
    ResDll m_texts;
    std::vector<ZrRxClass**> m_classes;
    ZrString m_serviceName;
    bool m_isInitialized = false;
};

class RxZorvApplication : public RxBaseApplication
{
public:
    ~RxZorvApplication() override;

    // The group of commands goes at the end; the module is loaded now.
    Zorv::ErrorStatus initialize(void* module, const ZrString& resourceName, const ZrString& serviceName,
                                 const ZrString& commandGroupName, const ZrString& moduleName);
    void cleanup() override;

private:
    void letGo();

    ZrxModuleLoader m_loader;
    ZrString m_commandGroupName;
};

// Keeps one object of a kind for each open drawing. Whoever derives makes it.
template <class Data>
class RxZorvApplicationWithDocData : public ZrApDocManagerReactor, public RxZorvApplication
{
public:
    ~RxZorvApplicationWithDocData() override { setDocReactEnabled(false); }

    virtual Data* createDocData(ZrApDocument* document) = 0; // null: this one gets none

    // Null: there is none, and none was to be made or could be.
    Data* getDocData(ZrApDocument* document, bool create)
    {
        if (const auto found = m_data.find(document); found != m_data.end())
            return found->second.get();
        if (!create || !document || !document->database())
            return nullptr;
        std::unique_ptr<Data> made(createDocData(document));
        if (!made)
            return nullptr;
        Data* const data = (m_data[document] = std::move(made)).get();
        if (!m_isWatching)
            setDocReactEnabled(true);
        checkDocDataList();
        return data;
    }
    bool deleteDocData(ZrApDocument* document) { return m_data.erase(document) > 0; }
    void deleteAllDocDataObjects() { m_data.clear(); }

    // Without watching there are no data. eNull: there is no document manager.
    bool docReactEnabled() const { return m_isWatching; }
    Zorv::ErrorStatus setDocReactEnabled(bool on)
    {
        ZrApDocManager* const documents = zrDocManagerPtr();
        if (!on)
            deleteAllDocDataObjects();
        if (!documents)
            return Zorv::eNull;
        if (on != m_isWatching) {
            m_isWatching = on;
            on ? documents->addReactor(this) : documents->removeReactor(this);
        }
        return on && m_isForAll ? createAllDocDataObjects() : Zorv::eOk;
    }
    bool autoCreateOpenDocs() const { return m_isForAll; }
    void setAutoCreateOpenDocs(bool on) // at once, and for all that will be opened
    {
        m_isForAll = on;
        if (on)
            setDocReactEnabled(true);
    }
    Zorv::ErrorStatus createAllDocDataObjects()
    {
        return forEachDocument([this](ZrApDocument* document) { getDocData(document, true); });
    }
    Zorv::ErrorStatus checkDocDataList() // forgets drawings that are gone
    {
        std::vector<const ZrApDocument*> open;
        const Zorv::ErrorStatus status =
            forEachDocument([&](const ZrApDocument* document) { open.push_back(document); });
        if (status == Zorv::eOk)
            std::erase_if(m_data, [&](const auto& entry) {
                return std::find(open.begin(), open.end(), entry.first) == open.end();
            });
        return status;
    }
    static bool isDocOpen(const ZrApDocument* document)
    {
        bool isOpen = false;
        forEachDocument([&](const ZrApDocument* each) { isOpen |= each == document; });
        return isOpen;
    }

    void documentCreated(ZrApDocument* document) override
    {
        if (m_isForAll)
            getDocData(document, true);
    }
    void documentToBeDestroyed(ZrApDocument* document) override
    {
        deleteDocData(document);
        checkDocDataList();
    }
    void documentCreateCanceled(ZrApDocument* document) override { deleteDocData(document); }

private:
    template <class Visit> static Zorv::ErrorStatus forEachDocument(const Visit& visit)
    {
        ZrApDocManager* const documents = zrDocManagerPtr();
        const std::unique_ptr<ZrApDocumentIterator> each(documents ? documents->newZrApDocumentIterator()
                                                                   : nullptr);
        for (; each && !each->done(); each->step())
            visit(each->document());
        return each ? Zorv::eOk : Zorv::eNull;
    }

    std::map<const ZrApDocument*, std::unique_ptr<Data>> m_data;
    bool m_isWatching = false, m_isForAll = false;
};
