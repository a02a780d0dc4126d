// Named choices of a drawing's layers, which may hold others: groups of layers, and descriptions such as
//     NAME == "wall*" AND NOT (FROZEN == "True" OR COLOR != "red")
#pragma once

#include <memory>
#include <vector>

#include "database/ZrDbObject.h"
#include "runtime/ZrString.h"

class ZrDbLayerTableRecord;

class ZrLyLayerFilter
{
public:
    ZrString name;
    bool isGroup = false;
    ZrDbObjectIdArray layers; // of a group

    const ZrString& expression() const { return m_expression; }
    bool setExpression(const ZrString& text); // false: it says nothing that layers could be
    bool passes(const ZrDbLayerTableRecord& layer) const;

    ZrLyLayerFilter* parent() const { return m_parent; } // null: it holds all others
    const std::vector<std::unique_ptr<ZrLyLayerFilter>>& nested() const { return m_nested; }
    ZrLyLayerFilter* add(std::unique_ptr<ZrLyLayerFilter> filter);
    std::unique_ptr<ZrLyLayerFilter> leaveParent();
    ZrLyLayerFilter* find(const ZrString& name); // it, or one in it; null: there is none
    bool isWithin(const ZrLyLayerFilter* other) const;

private:
    ZrString m_expression;
    ZrLyLayerFilter* m_parent = nullptr;
    std::vector<std::unique_ptr<ZrLyLayerFilter>> m_nested;
};

struct ZrLyLayerFilterTree {
    std::unique_ptr<ZrLyLayerFilter> root; // "All"
    ZrLyLayerFilter* current = nullptr;
};
ZrLyLayerFilterTree zrlyReadLayerFilters(const ZrDbDatabase& drawing);
Zorv::ErrorStatus zrlyWriteLayerFilters(ZrDbDatabase& drawing, const ZrLyLayerFilterTree& tree);
