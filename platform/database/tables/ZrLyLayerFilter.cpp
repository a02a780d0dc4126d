/*
 * Builds a tree of layer filters, tests layers against them and keeps the tree in a drawing. A
 * filter is either a group with a list of layer ids or has an expression, which Description parses
 * and answers in one pass. Parents own their nested filters, which point back to them. Writing
 * flattens the tree into a value list in an Xrecord, each filter with its depth, and reading
 * builds the tree again from these depths.
 */
#include "database/ZrLyLayerFilter.h"

#include <algorithm>
#include <cwctype>
#include <optional>

#include "database/classic_lists.h"
#include "database/classic_names.h"
#include "database/classic_print.h"
#include "database/group_lists.h"
#include "database/meant_names.h"
#include "database/open_objects.h"
#include "database/symbol_search.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbDictionary.h"
#include "database/ZrDbLayerTableRecord.h"
#include "database/ZrDbXrecord.h"

using Filter = ZrLyLayerFilter;
using Layer = ZrDbLayerTableRecord;

// --- What layers are like

namespace
{
ZrString yesOrNo(bool is)
{
    return is ? L"True" : L"False";
}

ZrString colourOf(const Layer& layer)
{
    static constexpr const wchar_t* names[] = {L"red",  L"yellow",  L"green", L"cyan",
                                               L"blue", L"magenta", L"white"};
    // Colours 1 to 7 go by name, so 1 is red and 7 is white; others, such as 0 or 8, are matched
    // as their number.
    const int index = layer.color().colorIndex();
    return index >= 1 && index <= static_cast<int>(std::size(names)) ? ZrString(names[index - 1])
                                                                     : ZrString::format(L"%d", index);
}

// The words an expression may use, each with a function that gives the layer's value as text for
// the pattern.
constexpr struct {
    const wchar_t* word;
    ZrString (*of)(const Layer& layer);
    std::optional<SymbolKind> names = {}; // what is called so
} properties[] = {
    {L"NAME", [](const Layer& layer) { return ZrString(layer.getName()); }, SymbolKind::Layer},
    {L"COLOR", colourOf},
    {L"LINETYPE",
     [](const Layer& layer) { return ZrDbSymbolUtilities::getSymbolName(layer.linetypeObjectId()); },
     SymbolKind::Linetype},
    {L"LINEWEIGHT", [](const Layer& layer) { return ZrString::format(L"%d", int{layer.lineWeight()}); }},
    {L"DESCRIPTION", [](const Layer& layer) { return ZrString(layer.description()); }},
    {L"OFF", [](const Layer& layer) { return yesOrNo(layer.isOff()); }},
    {L"FROZEN", [](const Layer& layer) { return yesOrNo(layer.isFrozen()); }},
    {L"LOCKED", [](const Layer& layer) { return yesOrNo(layer.isLocked()); }},
    {L"PLOTTABLE", [](const Layer& layer) { return yesOrNo(layer.isPlottable()); }},
};

// any = all { OR all }, all = one { AND one }, one = NOT one | "(" any ")" | PROPERTY == "pattern". Without a
// layer only the grammar counts.
class Description
{
public:
    Description(const ZrString& text, const Layer* layer) : m_text(text), m_layer(layer) {}

    std::optional<bool> read() // none: it can't be understood
    {
        const bool answer = any();
        skipBlanks();
        // Blanks at the end are fine, but any other rest isn't: a closing bracket too many gives
        // none.
        return m_isWrong || m_at < m_text.size() ? std::nullopt : std::optional(answer);
    }

private:
    bool any()
    {
        bool answer = all();
        // all() has to stand before ||. The other way round, a true answer would skip the call and
        // leave its text unread.
        while (take(L"OR"))
            answer = all() || answer;
        return answer;
    }
    bool all()
    {
        bool answer = one();
        // Parses first for the same reason. As any() is made of all(), AND binds tighter than OR.
        while (take(L"AND"))
            answer = one() && answer;
        return answer;
    }
    bool one()
    {
        // NOT and brackets call one() again, so this limits the use of the stack. A comparison in
        // 99 brackets is read, one in 100 is wrong.
        constexpr int deepest = 100;
        if (++m_depth > deepest)
            return wrong();
        bool answer = false;
        if (take(L"NOT")) {
            // Takes just the next one(), so NOT a AND b means (NOT a) AND b.
            answer = !one();
        } else if (take(L"(")) {
            answer = any();
            answer = take(L")") ? answer : wrong();
        } else {
            answer = compare();
        }
        --m_depth;
        return answer;
    }

    bool compare()
    {
        // take() also moves past the word it finds, so the operator is next.
        const auto property =
            std::ranges::find_if(properties, [&](const auto& each) { return take(each.word); });
        // Besides the == of the grammar, != is read too and turns the answer round.
        const bool isEqual = take(L"=="), isOther = !isEqual && take(L"!=");
        ZrString pattern;
        if (property == std::end(properties) || !(isEqual || isOther) || !takeQuoted(pattern))
            return wrong();
        if (m_layer && m_layer->database() && property->names)
            pattern = meantPatterns(pattern, namedIn(m_layer->database()->tableId(*property->names)));
        // Without a layer this is false and has no meaning. With one, == wants a match and !=
        // wants none, so the match is compared with isEqual.
        return m_layer && zrutWcMatchEx(property->of(*m_layer), pattern, true) == isEqual;
    }

    // Moves on only if the word is there, in upper or lower case. A word of letters must not run
    // on into a letter or digit, so ORDER isn't taken for OR; signs such as == may be followed by
    // anything.
    bool take(const ZrString& word)
    {
        skipBlanks();
        const std::size_t end = m_at + word.size();
        const bool isWord = std::iswalpha(static_cast<wint_t>(word.front()));
        if (!ZrString(m_text.substr(m_at, word.size())).equalsNoCase(word) ||
            (isWord && end < m_text.size() && std::iswalnum(static_cast<wint_t>(m_text[end]))))
            return false;
        m_at = end;
        return true;
    }
    // Ends at the next quotation mark, so a pattern can't contain one. Without a closing mark it
    // fails.
    bool takeQuoted(ZrString& text)
    {
        const std::size_t end = take(L"\"") ? m_text.find(L'"', m_at) : ZrString::npos;
        if (end == ZrString::npos)
            return false;
        text = m_text.substr(m_at, end - m_at);
        m_at = end + 1;
        return true;
    }
    void skipBlanks()
    {
        while (m_at < m_text.size() && m_text[m_at] == L' ')
            ++m_at;
    }
    // At the end of the text each further take() fails, so the loops above stop. The flag is
    // needed because read() would otherwise see a text that is fully used up.
    bool wrong()
    {
        m_isWrong = true;
        m_at = m_text.size();
        return false;
    }

    // A reference, so the text has to outlive the object; the callers below use it within one
    // expression.
    const ZrString& m_text;
    const Layer* const m_layer;
    std::size_t m_at = 0;
    int m_depth = 0;
    bool m_isWrong = false;
};
} // namespace

bool Filter::setExpression(const ZrString& text)
{
    // Asks whether there is an answer, not whether it is true: without a layer, good text may well
    // read as false. Bad text leaves the old expression in place.
    if (!Description(text, nullptr).read())
        return false;
    m_expression = text;
    return true;
}

bool Filter::passes(const Layer& layer) const
{
    // Holds for the root and also for a filter that has left its parent, whatever its expression.
    if (!m_parent)
        return true;
    // An expression that can't be read gives none, which isn't equal to true, so no layer passes.
    return isGroup ? layers.contains(layer.objectId()) : Description(m_expression, &layer).read() == true;
}

// --- The tree

Filter* Filter::add(std::unique_ptr<Filter> filter)
{
    filter->m_parent = this;
    // The pointer stays good when m_nested grows, as the vector moves the unique_ptrs and not the
    // filters.
    return m_nested.emplace_back(std::move(filter)).get();
}

// Needs a parent, so it isn't for the root. The caller owns the result.
std::unique_ptr<Filter> Filter::leaveParent()
{
    auto& siblings = m_parent->m_nested;
    const auto own = std::ranges::find(siblings, this, &std::unique_ptr<Filter>::get);
    // Taken out before erase(), which would otherwise delete this filter while its own method
    // runs.
    std::unique_ptr<Filter> self = std::move(*own);
    siblings.erase(own);
    m_parent = nullptr;
    return self;
}

// Looks at itself first and then down each branch in order, so the first of several equal names is
// found.
Filter* Filter::find(const ZrString& wanted)
{
    if (name == wanted)
        return this;
    for (const auto& each : m_nested)
        if (Filter* const found = each->find(wanted))
            return found;
    return nullptr;
}

bool Filter::isWithin(const Filter* other) const
{
    return this == other || (m_parent && m_parent->isWithin(other));
}

// --- In the drawing: the filters in their order, each with its depth

namespace
{
constexpr const wchar_t* key = L"LayerFilters";
// Depth begins a filter, and what follows belongs to it up to the next Depth.
enum Code : short { Depth = 70, Name = 1, Expression = 300, GroupLayer = 330, IsCurrent = 290 };

void write(const Filter& filter, const Filter* current, short depth, ValueListBuilder& list)
{
    list.add(Depth).shortValue = depth;
    list.add(Name).stringValue = strsave(filter.name);
    if (&filter == current)
        list.add(IsCurrent).shortValue = 1;
    // Left out for a group, which is how the reader tells the two kinds apart.
    if (!filter.isGroup)
        list.add(Expression).stringValue = strsave(filter.expression());
    for (const ZrDbObjectId layer : filter.layers)
        if (!layer.isErased())
            zrdbGetZdsName(list.add(GroupLayer).nameValue, layer);
    for (const auto& each : filter.nested())
        write(*each, current, static_cast<short>(depth + 1), list);
}
} // namespace

ZrLyLayerFilterTree zrlyReadLayerFilters(const ZrDbDatabase& drawing)
{
    ZrLyLayerFilterTree tree{std::make_unique<Filter>(), nullptr};
    tree.root->name = L"All";
    tree.current = tree.root.get();
    const ZrDbObjectPointer<ZrDbDictionary> named(drawing.namedObjectsDictionaryId());
    ZrDbXrecord* record = nullptr;
    // A drawing without stored filters isn't an error: its tree is just the root, which is also
    // the current one.
    if (!named || named->getAt(key, record, ZrDb::kForRead) != Zorv::eOk)
        return tree;
    // The list is a copy, so the record can be closed before it is gone through.
    const ValueList list(record->rbChain());
    record->close();
    std::vector<Filter*> way{tree.root.get()}; // from the root to the one that is read
    for (const resbuf* item = list.get(); item; item = item->next) {
        Filter& filter = *way.back();
        switch (item->restype) {
        case Depth: {
            const auto depth = static_cast<std::size_t>(std::max<short>(item->value.shortValue, 0));
            if (depth == 0)
                break; // the root
            // Cuts the way back to the parent: after a filter at depth 3, depth 1 leaves just the
            // root. A depth that skips levels is held to what is there, so 5 right after the root
            // acts as 1. The way never gets empty, as depth is at least 1 here.
            way.resize(std::min(depth, way.size()));
            way.push_back(way.back()->add(std::make_unique<Filter>()));
            way.back()->isGroup = true; // unless it says what its layers are like
            break;
        }
        case Name: filter.name = item->value.stringValue; break;
        // Text that can't be understood leaves the filter a group, with just the layers listed for
        // it.
        case Expression: filter.isGroup = !filter.setExpression(item->value.stringValue); break;
        case IsCurrent: tree.current = &filter; break;
        case GroupLayer: {
            ZrDbObjectId layer;
            if (zrdbGetObjectId(layer, item->value.nameValue) == Zorv::eOk && !layer.isErased())
                filter.layers.append(layer);
            break;
        }
        }
    }
    return tree;
}

Zorv::ErrorStatus zrlyWriteLayerFilters(ZrDbDatabase& drawing, const ZrLyLayerFilterTree& tree)
{
    ValueListBuilder list;
    write(*tree.root, tree.current, 0, list);
    const ZrDbObjectPointer<ZrDbDictionary> named(drawing.namedObjectsDictionaryId(), ZrDb::kForWrite);
    if (!named)
        return named.openStatus();
    auto record = std::make_unique<ZrDbXrecord>();
    // The record makes its own copy, so the list may go at the end of this statement.
    record->setFromRbChain(list.take().get());
    ZrDbObjectId id;
    const Zorv::ErrorStatus status = named->setAt(key, record.get(), id);
    // After setAt() has succeeded the record belongs to the drawing and is just closed. Otherwise
    // the unique_ptr still owns it and deletes it.
    return status == Zorv::eOk ? record.release()->close() : status;
}
