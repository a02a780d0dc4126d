#include "properties/layer_filters.h"

#include "application/alerts.h"
#include "application/current_drawing.h"
#include "application/say.h"
#include "commandline/text_window.h"
#include "database/classic_print.h"
#include "database/open_objects.h"
#include "database/symbol_search.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbLayerTableRecord.h"
#include "database/ZrLyLayerFilter.h"
#include "input/symbol_request.h"
#include "properties/layer_names.h"
#include "properties/message_names.h"
#include "properties/property_values.h"
#include "questions/questions.h"
#include "requests/prompts.h"

using Filter = ZrLyLayerFilter;

namespace
{
class FilterOption
{
public:
    FilterOption() : m_tree(zrlyReadLayerFilters(*curDwg)) {}
    ~FilterOption()
    {
        if (m_hasChanged && curDwg) // the drawing may have been closed
            zrlyWriteLayerFilters(*curDwg, m_tree);
    }
    FilterOption(const FilterOption&) = delete;
    FilterOption& operator=(const FilterOption&) = delete;

    void run()
    {
        static constexpr std::pair<const wchar_t*, void (FilterOption::*)()> options[] = {
            {L"?", &FilterOption::list},     {L"New", &FilterOption::make},
            {L"Set", &FilterOption::choose}, {L"Rename", &FilterOption::rename},
            {L"Edit", &FilterOption::edit},  {L"Delete", &FilterOption::remove}};
        for (;;) {
            say(Message::CurrentFilter, m_tree.current->name);
            const Answer answer = askWord(Message::AskFilterOption);
            const auto* const option = answer.rowIn(options);
            if (!option)
                return;
            (this->*option->second)();
            if (cancel())
                return;
        }
    }

private:
    void list()
    {
        openTextWindow();
        listWithin(*m_tree.root, 0);
    }
    static void listWithin(const Filter& filter, std::size_t depth)
    {
        aprintf(L"%s\"%s\" %s\n", ZrString(2 * depth, L' '), filter.name, filter.expression());
        for (const auto& each : filter.nested())
            listWithin(*each, depth + 1);
    }
    static void listLayers(const Filter& filter)
    {
        for (const ZrDbObjectId layer : layersOf(filter))
            aprintf(L"  \"%s\"\n", ZrDbSymbolUtilities::getSymbolName(layer));
    }
    static ZrDbObjectIdArray layersOf(const Filter& filter)
    {
        ZrDbObjectIdArray found;
        constexpr int all = SymUtil::Iterator::kPattern | SymUtil::Iterator::kDependentsToo;
        for (SymUtil::Iterator each(SymUtil::kLayer, curDwg, all, L"*"); !each.done(); each.step())
            if (const ZrDbObjectPointer<ZrDbLayerTableRecord> layer(each.getRecordId());
                layer && filter.passes(*layer))
                found.append(layer->objectId());
        return found;
    }

    // Null: the user gives up.
    Filter* askKnown(unsigned question, Filter* whenEmpty = nullptr)
    {
        for (ZrString name;; name.clear()) {
            if (askText(question, name).isCancelled())
                return nullptr;
            if (name.trim(L"\" ").empty())
                return whenEmpty;
            if (Filter* const found = m_tree.root->find(name))
                return found;
            say(Message::NoSuchFilter);
        }
    }
    bool askNew(ZrString& name)
    {
        for (;; name.clear()) {
            if (!askText(Message::AskFilterName, name).isGiven() || name.trim(L"\" ").empty())
                return false;
            if (!mayBeNewName(name))
                say(Message::FilterNameInvalid);
            else if (m_tree.root->find(name))
                say(Message::FilterExists, name);
            else
                return true;
        }
    }
    static bool askDefinition(Filter& filter)
    {
        for (ZrString text;; text.clear()) {
            if (!askText(Message::AskFilterText, text, {.byDefault = filter.expression()}).isGiven() ||
                text.trim().empty())
                return false;
            if (filter.setExpression(text))
                return true;
            say(Message::FilterTextIsWrong);
        }
    }

    void make()
    {
        const Answer kind = askWord(Message::AskFilterKind, {.byDefault = L"Group"});
        Filter* const parent =
            kind.isOption() ? askKnown(Message::AskFilterParent, m_tree.root.get()) : nullptr;
        if (!parent)
            return;
        auto made = std::make_unique<Filter>();
        made->isGroup = kind.is(L"Group");
        if (made->isGroup)
            made->layers = askLayers(Message::AskFilterLayers, {});
        if ((made->isGroup ? made->layers.isEmpty() : !askDefinition(*made)) || !askNew(made->name))
            return;
        m_tree.current = parent->add(std::move(made));
        m_hasChanged = true;
    }

    void choose()
    {
        if (Filter* const filter = askKnown(Message::AskFilterToSet)) {
            m_tree.current = filter;
            m_hasChanged = true;
        }
    }

    void rename()
    {
        Filter* const filter = askKnown(Message::AskFilterToRename);
        ZrString name;
        if (filter && filter->parent() && askNew(name)) {
            filter->name = name;
            m_hasChanged = true;
        }
    }

    void edit()
    {
        Filter* const filter = askKnown(Message::AskFilterToEdit);
        if (!filter || !filter->parent())
            return;
        const Answer change = askWord(filter->isGroup ? Message::AskGroupChange : Message::AskPropertyChange,
                                      {.byDefault = L"List"});
        if (change.is(L"List"))
            return listLayers(*filter);
        if (change.is(L"Move")) {
            move(*filter);
        } else if (change.is(L"Definition")) {
            m_hasChanged |= askDefinition(*filter);
        } else if (change.is(L"Convert")) {
            filter->layers = layersOf(*filter);
            filter->isGroup = m_hasChanged = true;
        } else if (change.isOption()) {
            for (const ZrDbObjectId layer : askLayers(Message::AskFilterLayers, {})) {
                filter->layers.removeFirst(layer);
                if (change.is(L"Add"))
                    filter->layers.append(layer);
                m_hasChanged = true;
            }
        }
    }

    // Below another filter, but not below one that lies in it.
    void move(Filter& filter)
    {
        Filter* const parent = askKnown(Message::AskFilterParent, m_tree.root.get());
        if (!parent || parent->isWithin(&filter) || parent == filter.parent())
            return;
        parent->add(filter.leaveParent());
        m_hasChanged = true;
    }

    void remove()
    {
        Filter* const filter = askKnown(Message::AskFiltersToDelete);
        if (!filter || !filter->parent())
            return;
        if (m_tree.current->isWithin(filter))
            m_tree.current = m_tree.root.get();
        filter->leaveParent();
        m_hasChanged = true;
    }

    ZrLyLayerFilterTree m_tree;
    bool m_hasChanged = false;
};
} // namespace

void layerFiltersOption()
{
    FilterOption().run();
}
