// Which pictures and pages a drawing shows out of other files, and what has changed about that since the
// activity log last looked.
#pragma once

#include <map>
#include <vector>

#include "runtime/forward.h"
#include "runtime/ZrDbObjectId.h"
#include "runtime/ZrString.h"

// Those of one class of definitions.
class DictionaryState
{
public:
    enum class PathType { None, Relative, Full }; // None: the name alone
    enum class OpType { Attach, Detach };
    struct Info {
        ZrString activeFileName, sourceFileName, itemName;
    };
    struct Diff : Info {
        OpType op;
    };

    explicit DictionaryState(const ZrRxClass* definitions) : m_definitions(definitions) {}
    // What has come and gone, the gone ones first; the next call counts from there.
    std::vector<Diff> update(const ZrDbDatabase& drawing);

    static PathType GetPathType(const ZrString& path);
    static const wchar_t* PathTypeToString(PathType type);
    static const wchar_t* OpTypeToString(OpType operation);

private:
    const ZrRxClass* m_definitions;
    std::map<ZrDbObjectId, Info> m_known;
};
