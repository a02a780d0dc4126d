// Tools that callers attach to objects, one of each kind to an object: whoever comes later finds them, and
// they end with the object. Reached through ZrDbEntity's class, or instance().
//
//     ZrDbEntToolManagerPE& tools = ZrDbEntToolManagerPE::instance();
//     if (ZrTmTool* const bar = tools.create(*surface, EntManipType::EditBar)) {
//         tools.append(*surface, bar);
//         bar->show();
//     }
#pragma once

#include <functional>
#include <map>
#include <memory>
#include <vector>

#include "database/ZrDbObjectReactor.h"
#include "gizmos/ZrTmTool.h"

enum class EntManipType : int {
    None = 0,
    ControlVertices,
    EditBar,
    LoftNormals,
    LoftAngles,
    Continuity,
    Chamfer,
    Fillet,
    EllipseArc
};

class ZrDbEntToolManagerPE : public ZrRxObject
{
    ZR_RX_MEMBERS(ZrDbEntToolManagerPE)

public:
    ZrDbEntToolManagerPE();
    ~ZrDbEntToolManagerPE() override;
    static ZrDbEntToolManagerPE& instance();

    // Who knows how to make tools of a kind. Empty: nobody does.
    using Factory = std::function<std::unique_ptr<ZrTmTool>(const ZrDbEntity& entity)>;
    void setFactory(EntManipType type, Factory factory);

    // The manager's, until destroy. Null: there is none of that kind for the object.
    ZrTmTool* create(const ZrDbEntity& entity, EntManipType type);
    void destroy(ZrTmTool* tool);

    // False: it isn't from here, the object is in no drawing, or has another one of that kind.
    bool append(const ZrDbEntity& entity, ZrTmTool* tool);
    bool remove(const ZrDbEntity& entity, ZrTmTool* tool); // it lives on
    ZrTmTool* getTool(const ZrDbEntity& entity, EntManipType type) const;

    void forget(const ZrDbDatabase* drawing); // it ends

private:
    struct Tool {
        EntManipType type;
        std::unique_ptr<ZrTmTool> tool;
        std::vector<ZrDbObjectId> entities;
    };
    class Watcher;
    std::vector<Tool>::iterator find(const ZrTmTool* tool);
    void unwatchUnused(const std::vector<ZrDbObjectId>& entities);
    template <class Test> void destroyWhere(Test test); // that serve such an object

    std::map<EntManipType, Factory> m_factories;
    std::vector<Tool> m_tools;
    std::unique_ptr<Watcher> m_watcher;
};
