#include "database/ZrDbLayerStateManager.h"

#include <charconv>
#include <string>

#include "database/classic_lists.h"
#include "database/group_lists.h"
#include "database/symbol_search.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbDictionary.h"
#include "database/ZrDbLayerTableRecord.h"
#include "database/ZrDbViewport.h"
#include "database/ZrDbXrecord.h"
#include "pal/FileSystem.h"
#include "runtime/encoded_text.h"
#include "runtime/utf8.h"

using Mask = ZrDbLayerStateManager::LayerStateMask;

namespace
{

constexpr const wchar_t* key = L"LayerStates";
constexpr std::string_view fileHead = "layer state 1 ";

// Group codes of a state: its mask, then each layer, begun by its name.
enum Code : short {
    MaskCode = 90,
    LayerName = 8,
    Switches = 70,
    Colour = 420,
    ColourName = 430, // book, then colour
    Linetype = 6,
    LineWeight = 370,
    Transparency = 440
};

class ListBuilder : public ValueListBuilder
{
public:
    void add(short code, int value)
    {
        zds_u_val& place = ValueListBuilder::add(code);
        if (zrutValueKind(code) == ValueKind::Short)
            place.shortValue = static_cast<short>(value);
        else
            place.longValue = value;
    }
    void add(short code, const ZrString& text) { ValueListBuilder::add(code).stringValue = strsave(text); }
};

struct LayerState {
    int switches = 0; // bits of the mask
    ZrCmColor color;
    ZrString linetype, book, colorName;
    int lineWeight = 0;
    unsigned transparency = 0;
};

int switchesOf(const ZrDbLayerTableRecord& layer)
{
    using Manager = ZrDbLayerStateManager;
    return (layer.isOff() ? 0 : Manager::kOn) | (layer.isFrozen() ? Manager::kFrozen : 0) |
           (layer.isLocked() ? Manager::kLocked : 0) | (layer.isPlottable() ? Manager::kPlot : 0) |
           (layer.VPDFLT() ? Manager::kNewViewport : 0);
}

void describe(const ZrDbLayerTableRecord& layer, const ZrDbViewport* viewport, ListBuilder& list)
{
    const bool isFrozenThere = viewport && viewport->isLayerFrozenInViewport(layer.objectId());
    const ZrCmColor color = layer.color();
    list.add(LayerName, layer.getName());
    list.add(Switches,
             switchesOf(layer) | (isFrozenThere ? int{ZrDbLayerStateManager::kCurrentViewport} : 0));
    list.add(Colour, static_cast<int>(color.getRGBM()));
    if (color.hasNames()) {
        list.add(ColourName, color.bookName());
        list.add(ColourName, color.colorName());
    }
    list.add(Linetype, ZrDbSymbolUtilities::getSymbolName(layer.linetypeObjectId()));
    list.add(LineWeight, layer.lineWeight());
    list.add(Transparency, static_cast<int>(layer.transparency().word()));
}

// The layer that begins here; moves on to the next.
LayerState takeLayer(const resbuf*& item)
{
    LayerState state;
    for (item = item->next; item && item->restype != LayerName; item = item->next)
        switch (item->restype) {
        case Switches: state.switches = item->value.shortValue; break;
        case Colour: state.color.setRGBM(static_cast<unsigned>(item->value.longValue)); break;
        case ColourName: (state.book.empty() ? state.book : state.colorName) = item->value.stringValue; break;
        case Linetype: state.linetype = item->value.stringValue; break;
        case LineWeight: state.lineWeight = item->value.shortValue; break;
        case Transparency: state.transparency = static_cast<unsigned>(item->value.longValue); break;
        }
    if (!state.colorName.empty())
        state.color.setNames(state.book, state.colorName);
    return state;
}

bool isHidden(const LayerState& state)
{
    using Manager = ZrDbLayerStateManager;
    return state.switches & (Manager::kFrozen | Manager::kCurrentViewport) ||
           !(state.switches & Manager::kOn);
}

Zorv::ErrorStatus apply(const LayerState& state, int mask, ZrDbLayerTableRecord& layer)
{
    using Manager = ZrDbLayerStateManager;
    Zorv::ErrorStatus status = Zorv::eOk;
    const auto wanted = [&](int bit) { return (state.switches & bit) != 0; };
    if (mask & Manager::kOn)
        layer.setIsOff(!wanted(Manager::kOn));
    if (mask & Manager::kFrozen && wanted(Manager::kFrozen) && layer.database()->clayer() == layer.objectId())
        status = Zorv::eCurrentLayerKept;
    else if (mask & Manager::kFrozen)
        layer.setIsFrozen(wanted(Manager::kFrozen));
    if (mask & Manager::kLocked)
        layer.setIsLocked(wanted(Manager::kLocked));
    if (mask & Manager::kPlot)
        layer.setIsPlottable(wanted(Manager::kPlot));
    if (mask & Manager::kNewViewport)
        layer.setVPDFLT(wanted(Manager::kNewViewport));
    if (mask & Manager::kColor)
        layer.setColor(state.color);
    if (mask & Manager::kLineWeight)
        layer.setLineWeight(static_cast<ZrDb::LineWeight>(state.lineWeight));
    if (mask & Manager::kTransparency) {
        ZrCmTransparency transparency;
        transparency.setWord(state.transparency);
        layer.setTransparency(transparency);
    }
    if (mask & Manager::kLineType) {
        ZrDbObjectId linetype;
        if (SymUtil::getSymbolId(SymUtil::kLinetype, state.linetype, linetype, layer.database()) != Zorv::eOk)
            return Zorv::eMissingLinetype;
        layer.setLinetypeObjectId(linetype);
    }
    return status;
}

} // namespace

ZrDbObjectId ZrDbLayerStateManager::states(bool make) const
{
    ZrDbObjectId id;
    if (!m_database)
        return id;
    const ZrDbObjectPointer<ZrDbDictionary> named(m_database->namedObjectsDictionaryId(),
                                                  make ? ZrDb::kForWrite : ZrDb::kForRead);
    if (!named || named->getAt(key, id) == Zorv::eOk || !make)
        return id;
    auto made = std::make_unique<ZrDbDictionary>();
    if (named->setAt(key, made.get(), id) == Zorv::eOk)
        made.release()->close();
    return id;
}

Zorv::ErrorStatus ZrDbLayerStateManager::read(const wchar_t* name, resbuf*& list) const
{
    list = nullptr;
    const ZrDbObjectPointer<ZrDbDictionary> all(states());
    ZrDbXrecord* record = nullptr;
    const Zorv::ErrorStatus status = all ? all->getAt(name, record, ZrDb::kForRead) : Zorv::eKeyNotFound;
    if (status == Zorv::eOk) {
        list = record->rbChain();
        record->close();
    }
    return status;
}

Zorv::ErrorStatus ZrDbLayerStateManager::write(const wchar_t* name, const resbuf* list)
{
    const ZrDbObjectPointer<ZrDbDictionary> all(states(true), ZrDb::kForWrite);
    if (!all)
        return all.openStatus();
    auto record = std::make_unique<ZrDbXrecord>();
    record->setFromRbChain(list);
    ZrDbObjectId id;
    const Zorv::ErrorStatus status = all->setAt(name, record.get(), id);
    return status == Zorv::eOk ? record.release()->close() : status;
}

bool ZrDbLayerStateManager::hasLayerState(const wchar_t* name) const
{
    const ZrDbObjectPointer<ZrDbDictionary> all(states());
    return all && all->has(name);
}

bool ZrDbLayerStateManager::isDependentLayerState(const wchar_t* name) const
{
    return ZrString(name).find(L'|') != ZrString::npos;
}

Zorv::ErrorStatus ZrDbLayerStateManager::getLayerStateNames(ZrArray<ZrString>& names, bool,
                                                            bool includeDependent) const
{
    names.clear();
    const ZrDbObjectPointer<ZrDbDictionary> all(states());
    if (!all)
        return Zorv::eOk; // there are none
    for (ZrDbDictionaryIterator state(all); !state.done(); state.next())
        if (includeDependent || !isDependentLayerState(state.name()))
            names.append(state.name());
    return Zorv::eOk;
}

Zorv::ErrorStatus ZrDbLayerStateManager::getLayerStateMask(const wchar_t* name, LayerStateMask& mask) const
{
    resbuf* list = nullptr;
    const Zorv::ErrorStatus status = read(name, list);
    if (list && list->restype == MaskCode)
        mask = static_cast<LayerStateMask>(list->value.longValue);
    zrutRelRb(list);
    return status;
}

Zorv::ErrorStatus ZrDbLayerStateManager::setLayerStateMask(const wchar_t* name, LayerStateMask mask)
{
    resbuf* list = nullptr;
    Zorv::ErrorStatus status = read(name, list);
    if (list && list->restype == MaskCode) {
        list->value.longValue = mask;
        status = write(name, list);
    }
    zrutRelRb(list);
    return status;
}

Zorv::ErrorStatus ZrDbLayerStateManager::saveLayerState(const wchar_t* name, LayerStateMask mask,
                                                        ZrDbObjectId viewport)
{
    if (!m_database)
        return Zorv::eNoDatabase;
    if (hasLayerState(name))
        return Zorv::eKeyExists;
    const ZrDbObjectPointer<ZrDbViewport> seenThrough(viewport);
    ListBuilder list;
    list.add(MaskCode, mask);
    for (SymUtil::Iterator layers(SymUtil::kLayer, m_database, SymUtil::Iterator::kPattern, L"*");
         !layers.done(); layers.step()) {
        const ZrDbObjectPointer<ZrDbLayerTableRecord> layer(layers.getRecordId());
        if (layer)
            describe(*layer, seenThrough, list);
    }
    return write(name, list.take().get());
}

Zorv::ErrorStatus ZrDbLayerStateManager::restoreLayerState(const wchar_t* name, ZrDbObjectId viewport)
{
    resbuf* found = nullptr;
    if (const Zorv::ErrorStatus status = read(name, found); status != Zorv::eOk)
        return status;
    const ValueList list(found);
    const int mask = found && found->restype == MaskCode ? found->value.longValue : kAll;
    Zorv::ErrorStatus warning = Zorv::eOk;
    ZrDbObjectIdArray hidden, seen; // in the viewport
    const resbuf* item = found;
    while (item && item->restype != LayerName)
        item = item->next;
    while (item) {
        const ZrString layerName = item->value.stringValue;
        const LayerState state = takeLayer(item);
        ZrDbLayerTableRecord* layer = nullptr;
        Zorv::ErrorStatus status =
            ZrDbSymbolUtilities::openSymbol(layer, layerName, ZrDb::kForWrite, SymUtil::kLayer, m_database);
        if (layer) {
            if (viewport.isNull())
                status = apply(state, mask, *layer);
            else
                (isHidden(state) ? hidden : seen).append(layer->objectId());
            layer->close();
        } else if (status == Zorv::eKeyNotFound) {
            status = Zorv::eMissingLayers;
        }
        if (status != Zorv::eOk)
            warning = status;
    }
    if (const ZrDbObjectPointer<ZrDbViewport> changed(viewport, ZrDb::kForWrite); changed) {
        changed->thawLayersInViewport(seen);
        changed->freezeLayersInViewport(hidden);
    }
    return warning;
}

Zorv::ErrorStatus ZrDbLayerStateManager::renameLayerState(const wchar_t* name, const wchar_t* newName)
{
    const ZrDbObjectPointer<ZrDbDictionary> all(states(), ZrDb::kForWrite);
    return all ? all->setName(name, newName) : Zorv::eKeyNotFound;
}

Zorv::ErrorStatus ZrDbLayerStateManager::deleteLayerState(const wchar_t* name)
{
    const ZrDbObjectPointer<ZrDbDictionary> all(states());
    ZrDbXrecord* record = nullptr;
    const Zorv::ErrorStatus status = all ? all->getAt(name, record, ZrDb::kForWrite) : Zorv::eKeyNotFound;
    if (status != Zorv::eOk)
        return status;
    record->erase();
    return record->close();
}

// Files: a head with the name, then a line for each value, its code in front.

Zorv::ErrorStatus ZrDbLayerStateManager::exportLayerState(const wchar_t* name, const wchar_t* file) const
{
    resbuf* found = nullptr;
    if (const Zorv::ErrorStatus status = read(name, found); status != Zorv::eOk)
        return status;
    const ValueList list(found);
    std::string text = std::string(fileHead) + zr::toUtf8(name) + '\n';
    for (const resbuf* item = found; item; item = item->next) {
        text += std::to_string(item->restype) + ' ';
        switch (zrutValueKind(item->restype)) {
        case ValueKind::Text: text += zr::toUtf8(item->value.stringValue); break;
        case ValueKind::Short: text += std::to_string(item->value.shortValue); break;
        default: text += std::to_string(item->value.longValue);
        }
        text += '\n';
    }
    return zr::replaceFile(file, text) ? Zorv::eOk : Zorv::eNotSaved;
}

namespace
{

std::string_view takeLine(std::string_view& text)
{
    const std::size_t end = text.find('\n');
    std::string_view line = text.substr(0, end);
    text.remove_prefix(end == text.npos ? text.size() : end + 1);
    if (line.ends_with('\r'))
        line.remove_suffix(1);
    return line;
}

bool takeNumber(std::string_view& text, int& number)
{
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    text.remove_prefix(static_cast<std::size_t>(end - text.data()));
    return error == std::errc();
}

ValueList listOf(std::string_view text)
{
    ListBuilder list;
    while (!text.empty()) {
        std::string_view line = takeLine(text);
        int code = 0, value = 0;
        if (!takeNumber(line, code) || !line.starts_with(' '))
            return nullptr;
        line.remove_prefix(1);
        const ValueKind kind = zrutValueKind(code);
        if (kind == ValueKind::Text)
            list.add(static_cast<short>(code), zr::decodedText(line));
        else if ((kind == ValueKind::Short || kind == ValueKind::Long) && takeNumber(line, value))
            list.add(static_cast<short>(code), value);
        else
            return nullptr;
    }
    return list.take();
}

} // namespace

Zorv::ErrorStatus ZrDbLayerStateManager::importLayerState(const wchar_t* file, ZrString& name)
{
    std::string bytes;
    name.clear();
    if (!zr::readFile(file, bytes))
        return Zorv::eNoFile;
    std::string_view text = bytes;
    if (!text.starts_with(fileHead))
        return Zorv::eBadLayerStateFile;
    name = zr::decodedText(takeLine(text).substr(fileHead.size()));
    const ValueList list = listOf(text);
    if (!list || name.empty())
        return Zorv::eBadLayerStateFile;
    return hasLayerState(name) ? Zorv::eKeyExists : write(name, list.get());
}

Zorv::ErrorStatus ZrDbLayerStateManager::importLayerStateFromDb(const wchar_t* name, ZrDbDatabase* source)
{
    resbuf* found = nullptr;
    if (const Zorv::ErrorStatus status = ZrDbLayerStateManager(source).read(name, found); status != Zorv::eOk)
        return status;
    const ValueList list(found);
    return hasLayerState(name) ? Zorv::eKeyExists : write(name, found);
}
