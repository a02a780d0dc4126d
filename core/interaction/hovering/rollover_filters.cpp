#include "hovering/rollover_filters.h"

#include "database/open_objects.h"
#include "database/ZrDbAttribute.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbBlockTableRecord.h"
#include "hovering/private/RolloverFilters.h"
#include "pal/Settings.h"
#include "requests/ZrEdImpInputPointManager.h"
#include "runtime/ZrRxClass.h"
#include "selection/preview_filter.h"

namespace
{

std::vector<const IZrEdSSGetFilter2Creator*>& creators()
{
    static std::vector<const IZrEdSSGetFilter2Creator*> all;
    return all;
}

// Pointing at an attribute means it alone, not the block that it belongs to.
class AttributeInBlock : public ZrEdSSGetFilter
{
public:
    using ZrEdSSGetFilter::ssgetRolloverFilter;
    void ssgetRolloverFilter(const ZrDbFullSubentPath& found, ZrDbFullSubentPath& shown) override
    {
        if (found.subentId().isNull() || found == shown || found.objectIds().isEmpty())
            return;
        const ZrDbObjectPointer<ZrDbBlockReference> reference(found.objectIds().first());
        const long long number = found.subentId().index();
        if (!reference || number < 1 || number > reference->numAttributes())
            return;
        shown = ZrDbFullSubentPath(found.objectIds(), {});
        shown.objectIds().append(reference->attributeAt(static_cast<int>(number - 1))->objectId());
    }
};

// Names of classes, from the settings and from programs.
std::set<ZrString>& excludedClasses()
{
    static std::set<ZrString> names = [] {
        namespace Settings = Quenlark::Zorvexa::PAL::Settings;
        std::set<ZrString> names;
        Settings::read().getProductSettings(L"\\SelectionPreviewExclusionClassIDs",
                                            [&](const Settings::Container& key) {
                                                key.enumerate([&](const Settings::Container& kind) {
                                                    names.insert(kind.name());
                                                    return true;
                                                });
                                                return true;
                                            });
        return names;
    }();
    return names;
}

// Kinds of objects that the user doesn't want to see standing out.
class Exclusions : public ZrEdSSGetFilter
{
public:
    using ZrEdSSGetFilter::ssgetRolloverFilter;
    void ssgetRolloverFilter(const ZrDbFullSubentPath& found, ZrDbFullSubentPath& shown) override
    {
        const ZrDbObjectId object = found.objectIds().isEmpty() ? ZrDbObjectId() : found.objectIds().first();
        if (!object.isNull() &&
            (excludedClasses().contains(object.objectClass()->name()) || isKindLeftOutOfPreviews(object)))
            shown.objectIds().clear();
    }
};

} // namespace

void RegisterRolloverFilterCreator(const IZrEdSSGetFilter2Creator* creator)
{
    creators().push_back(creator);
}

void UnregisterRolloverFilterCreator(const IZrEdSSGetFilter2Creator* creator)
{
    std::erase(creators(), creator);
}

bool addClassToExclusionList(const ZrString& name)
{
    return excludedClasses().insert(name).second;
}
bool removeClassFromExclusionList(const ZrString& name)
{
    return excludedClasses().erase(name) > 0;
}

RolloverFilters::RolloverFilters(ZrApDocument* document)
{
    for (const IZrEdSSGetFilter2Creator* const creator : creators())
        if (ZrEdSSGetFilter* const filter = creator->createInstance())
            m_filters.emplace_back(filter);
    m_filters.push_back(std::make_unique<AttributeInBlock>());
    m_filters.push_back(std::make_unique<Exclusions>());
    for (const auto& filter : m_filters)
        addSSgetFilterInputContextReactor(document, filter.get(), SelectionFilterRole::Rollover);
}

RolloverFilters::~RolloverFilters() = default;

std::vector<ZrRolloverEntityChain> RolloverFilters::apply(const ZrRolloverEntityChain& found) const
{
    ZrRolloverEntityChain shown = found;
    shown.truncate();
    ZrArray<ZrDbFullSubentPath> all;
    if (ZrEdImpInputPointManager* const manager = found.isNull() ? nullptr : currentInputPointManager()) {
        const std::vector<ZrEdSSGetFilter*> filters =
            manager->selectionFilters(SelectionFilterRole::Rollover);
        for (ZrEdSSGetFilter* const filter : filters)
            filter->ssgetRolloverFilter(found, static_cast<ZrDbFullSubentPath&>(shown));
        if (shown.isNull())
            return {};
        all.append(shown);
        for (ZrEdSSGetFilter* const filter : filters)
            filter->ssgetRolloverFilter(shown, all);
    }
    std::vector<ZrRolloverEntityChain> chains;
    for (const ZrDbFullSubentPath& path : all)
        if (!path.objectIds().isEmpty())
            chains.emplace_back(path.objectIds(), path.subentId());
    return chains;
}
