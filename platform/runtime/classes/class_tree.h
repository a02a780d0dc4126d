// How classes hang together. The parent of a class may come after it, and go before it.
#pragma once

#include "runtime/ZrRxAttribute.h"
#include "runtime/ZrRxClass.h"

#include <vector>

class ZrRxMember;
class ZrRxOverrule;

struct ZrRxClassRecord {
    struct Extension {
        const ZrRxClass* protocol;
        ZrRxObject* object; // its owner's
    };

    ZrString name, parentName, dxfName, appName;
    int proxyFlags = 0, version = 0, maintenanceVersion = 0;
    ZrRxCreator creator = nullptr;
    ZrRxClassCallback callback = nullptr;
    ZrRxMemberBuilder members = nullptr;
    void* userData = nullptr;

    ZrRxClass** place = nullptr; // where the C++ class keeps it
    std::vector<const ZrRxClass*> ancestors;
    std::vector<ZrRxClass*> children;
    std::vector<Extension> extensions;
    std::vector<ZrRxOverrule*> overrules; // in the order in which they are asked
    ZrRxAttributeCollection attributes;

    // Made when somebody first asks for them.
    ZrArray<ZrRxMember*> memberList;
    bool hasMembers = false;

    ZrRxClassRecord() = default;
    ZrRxClassRecord(const ZrRxClassRecord&) = delete;
    ~ZrRxClassRecord();
};

class ZrRxClassTree
{
public:
    static ZrRxClassTree& get();

    ZrRxClass* find(const wchar_t* name) const;
    void add(ZrRxClass* aClass);
    static ZrRxClassRecord* newRecord(const wchar_t* name, const wchar_t* parent, ZrRxMemberBuilder members,
                                      void* userData);
    static ZrRxClass* newClass(ZrRxClassRecord* record) { return new ZrRxClass(record); }
    static void countOverrules(ZrRxClass* kind, int change);
    static const ZrArray<ZrRxMember*>& membersOf(const ZrRxClass* aClass);
    void remove(ZrRxClass* aClass);
    static void keptAt(ZrRxClass* aClass, ZrRxClass** place) { aClass->m_record->place = place; }

private:
    void adopt(ZrRxClass* parent);
    static void renewRow(ZrRxClass* aClass, const ZrRxClass* parent);

    std::vector<ZrRxClass*> m_orphans; // their parents aren't there yet
};
