/*
 * Turns requests about layers into the text of commands and feeds it to the command line when that
 * is free. A building method replaces what the object holds by one command at most; send() then
 * passes it on, or transferCommandsToQueue() puts it into a queue that queueSend() empties later.
 * What has been sent is noted in a record shared by all objects. As commands start,
 * commandWillStart() compares them with that record, oldest first, and skipUpdate() and
 * getRegenLayers() answer for the one it has put in running.
 */
#include "modules/commands/ZrApCommandPiper.h"

#include <algorithm>

#include "application/current_drawing.h"
#include "commandloop/program_input.h"
#include "database/ZrDbDatabase.h"
#include "documents/ZrApDocManager.h"
#include "gi/colour.h"
#include "reporting/usage_client.h"
#include "throat/CCmdThroat.h"
#include "variables/system_variables.h"

namespace
{
// Of all palettes.
struct Traffic {
    // transferCommandsToQueue() fills waiting and send() fills sent, so a command sent directly
    // never waits. The order matters, because commandWillStart() looks only at the front of sent.
    std::vector<CommandPiperInfo> waiting, sent; // oldest first
    std::vector<CommandPiperInfo> running;       // one or none
    // Set while queueSend() works, because the send() it calls begins with queueSend() again.
    bool isSending = false;
    // A blocking count other than 0 holds back send() and queueSend(). Layers adds up the layer
    // counts of sent commands, and active rises with each command sent and falls with each
    // restoreNoMuttering().
    int blocking = 0, layers = 0, active = 0;
};

Traffic& traffic()
{
    static Traffic traffic;
    return traffic;
}

// Global names: users may have their own language.
const ZrString layer = L"'_.-LAYER", viewportLayer = L"'_.VPLAYER", filter = L"_Filter";
// Being empty, it becomes a lone line end in lines().
const ZrString enter; // ends a list, or the command
// Names for the flag stored with each command; skipUpdate() answers true for one that was built
// with keeps.
constexpr bool updates = true, keeps = false;

ZrString quoted(const ZrString& text)
{
    return L"\"" + text + L"\"";
}

ZrString parentText(const ZrString& name)
{
    // No parent is answered by a bare line end, not by a pair of quotation marks.
    return name.empty() ? enter : quoted(name);
}

ZrString expressionText(const ZrString& expression)
{
    // Unlike a missing parent, an empty expression is typed as two quotation marks, since a bare
    // line end would be no text at all. Any other expression goes out as it is, without added
    // marks.
    return expression.empty() ? quoted({}) : expression;
}

ZrString choice(bool first, const wchar_t* one, const wchar_t* other)
{
    return first ? one : other;
}

ZrString viewports(bool all)
{
    return choice(all, L"_All", L"_Current");
}

// Nothing: it is none that a layer can have.
std::vector<ZrString> colourAnswers(const ZrCmColor& colour)
{
    // The order decides for a colour that fits several forms: index before names, names before
    // RGB. Index 1 gives "1"; red 255, green 0, blue 10 give "_t" and "255,0,10".
    if (colour.isByIndex())
        return {ZrString::format(L"%d", colour.colorIndex())};
    if (colour.hasNames())
        return colour.bookName().empty()
                   ? std::vector<ZrString>{colour.colorName()}
                   : std::vector<ZrString>{L"_co", colour.bookName(), colour.colorName()};
    if (colour.isByRGB())
        return {L"_t", ZrString::format(L"%d,%d,%d", colour.red(), colour.green(), colour.blue())};
    return {};
}

ZrString weightText(ZrDb::LineWeight weight)
{
    // Weights are whole hundredths of a millimetre, and an inch has 2540 of them.
    constexpr double hundredthsOfAnInch = 2540;
    if (weight == ZrDb::kDefaultWidth)
        return L"_default";
    // The number has to be in the unit the command line expects: with LWUNITS 0 a weight of 25 is
    // typed as 0.010 inches, otherwise as 0.25 millimetres.
    return getSysVarInt(L"LWUNITS") == 0
               ? ZrString::format(L"%1.3f", static_cast<int>(weight) / hundredthsOfAnInch)
               : ZrString::format(L"%1.2f", static_cast<int>(weight) * 0.01);
}

int thawKind(bool freeze, int kind)
{
    // Not 0 only when layers are thawed while the current drawing's regenmode is off. For
    // freezing, or without a drawing, getRegenLayers() later has nothing to report.
    return !freeze && curDwg && !curDwg->regenmode() ? kind : 0;
}

// Control characters would end an answer, or the command, and begin others.
bool canBeTyped(const std::vector<ZrString>& answers)
{
    // Everything below the space is refused, line ends and tabs included. An empty answer passes,
    // as enter must.
    return std::ranges::none_of(answers, [](const ZrString& answer) {
        return std::any_of(answer.begin(), answer.end(), [](wchar_t each) { return each < L' '; });
    });
}

ZrString lines(const std::vector<ZrString>& answers)
{
    // Every answer gets its own line end, so "a", "" and "b" become "a\n\nb\n".
    ZrString text;
    for (const ZrString& answer : answers)
        text += answer + L"\n";
    return text;
}

bool isInDrawing(const CommandPiperInfo& command)
{
    // Commands may have waited while the drawing changed. A single layer that is erased or belongs
    // to another drawing rules the command out. Null ids are passed over, and a command without
    // ids needs no more than a current drawing.
    return curDwg && std::ranges::none_of(command.layers, [](ZrDbObjectId id) {
               return !id.isNull() && (id.isErased() || id.database() != curDwg);
           });
}
} // namespace

// ---- Building

void ZrApCommandPiper::add(const Answers& answers, bool updates, int layerCount)
{
    // Cleared even if the new answers are refused; otherwise send() would repeat the previous
    // request.
    m_commands.clear();
    if (canBeTyped(answers))
        m_commands.push_back({lines(answers), m_commandId, updates, layerCount, {}, 0});
}

void ZrApCommandPiper::add(const Answers& before, const Names& names, const Answers& behind, bool updates,
                           const ZrDbObjectIdArray& layers, int regenKind)
{
    // Works for commands that take a list of names between their other answers. Switching on A and
    // B gives "'_.-LAYER", "_On", "=A,B" and an empty line that ends the command.
    m_commands.clear();
    ZrString listed;
    // Empty names are left out: "A", "" and "B" become "=A,B".
    for (const ZrString& name : names)
        if (!name.empty())
            listed += (listed.empty() ? L"=" : L",") + name; // "=": names, not patterns
    // Without a single usable name nothing is built, because an empty line in place of the list
    // would be taken as another answer.
    if (!listed.empty() && canBeTyped(before) && canBeTyped({listed}) && canBeTyped(behind))
        m_commands.push_back({lines(before) + lines({listed}) + lines(behind) + lines({enter}), m_commandId,
                              updates, names.length(), layers, regenKind});
}

void ZrApCommandPiper::layerClose()
{
    add({L"'_.LAYERCLOSE"}, keeps, 1);
}
void ZrApCommandPiper::layerCurrent(Text name)
{
    add({layer, L"_OnlySet", name, enter}, keeps, 1);
}
void ZrApCommandPiper::layerNew(Text name)
{
    add({layer, L"_New", name, enter}, updates, 1);
}
void ZrApCommandPiper::layerMerge(Text target, const Names& names)
{
    Answers answers = {L"_.-LAYMRG"};
    // Each source is introduced by its own "_Name". An empty answer then ends the sources, the
    // target follows in the same way, and "_y" confirms.
    for (const ZrString& name : names)
        if (!name.empty())
            answers.insert(answers.end(), {L"_Name", name});
    if (answers.size() > 1)
        answers.insert(answers.end(), {enter, L"_Name", target, L"_y"});
    add(answers, keeps, 1);
}
void ZrApCommandPiper::layerTemplate(Text from, Text to, bool first, bool second)
{
    add({layer, L"_Template", from, to, choice(first, L"_y", L"_n"), choice(second, L"_y", L"_n"), enter},
        updates, 1);
}
void ZrApCommandPiper::layerRename(Text newName, Text oldName)
{
    // The dialogue asks for the old name first, the reverse of the parameters.
    add({layer, L"_Rename", oldName, quoted(newName), enter}, keeps, 1);
}
void ZrApCommandPiper::layerOffCurrent(Text name)
{
    // The "_Yes" answers the question that comes up when the current layer is turned off;
    // layerOn() sends no such answer.
    add({layer, L"_Off", name, L"_Yes", enter}, keeps, 1);
}
void ZrApCommandPiper::layerDelete(const Names& names)
{
    add({layer, L"_Delete"}, names, {}, updates);
}
void ZrApCommandPiper::layerOn(bool on, const Names& names)
{
    add({layer, choice(on, L"_On", L"_Off")}, names, {}, keeps);
}
void ZrApCommandPiper::layerFrozen(bool freeze, const Names& names, const ZrDbObjectIdArray& layers)
{
    add({layer, choice(freeze, L"_Freeze", L"_Thaw")}, names, {}, keeps, layers, thawKind(freeze, kThawed));
}
void ZrApCommandPiper::layerLocked(bool lock, const Names& names)
{
    add({layer, choice(lock, L"_Lock", L"_Unlock")}, names, {}, keeps);
}
bool ZrApCommandPiper::layerColor(const ZrCmColor& colour, const Names& names)
{
    Answers answers = colourAnswers(colour);
    const bool hasColour = !answers.empty();
    answers.insert(answers.begin(), {layer, L"_OnlyColor"});
    // A colour that can't be typed brings an empty list of names, so add() builds nothing and
    // still drops the earlier command. The result speaks of the colour only: it is true even if
    // all names were empty.
    add(answers, hasColour ? names : Names(), {}, updates);
    return hasColour;
}
void ZrApCommandPiper::layerLinetype(Text linetype, const Names& names)
{
    add({layer, L"_Ltype", quoted(linetype)}, names, {}, keeps);
}
void ZrApCommandPiper::layerLineWeight(ZrDb::LineWeight weight, const Names& names)
{
    add({layer, L"_Lweight", weightText(weight)}, names, {}, keeps);
}
void ZrApCommandPiper::layerTransparency(Text percent, const Names& names)
{
    add({layer, L"_TRansparency", percent}, names, {}, keeps);
}
void ZrApCommandPiper::layerPlotStyle(Text style, const Names& names)
{
    add({layer, L"_Pstyle", quoted(style)}, names, {}, keeps);
}
void ZrApCommandPiper::layerPlot(bool plot, const Names& names)
{
    add({layer, L"_Plot", choice(plot, L"_Plot", L"_No")}, names, {}, keeps);
}
void ZrApCommandPiper::layerDescription(Text text, bool isNew, const Names& names)
{
    // The command line takes one line, so "one\ntwo" is cut to "one"; a text without a line end
    // stays whole. Where there is a description already, "_y" agrees to its replacement.
    add({layer, L"_Description", text.substr(0, text.find(L'\n'))}, names, isNew ? Answers() : Answers{L"_y"},
        keeps);
}
void ZrApCommandPiper::layerReconcile(const Names& names)
{
    add({layer, L"_Reconcile"}, names, {}, updates);
}

void ZrApCommandPiper::layerFilterRename(Text newName, Text oldName)
{
    add({layer, filter, L"_Rename", quoted(oldName), quoted(newName), enter}, keeps, 0);
}
void ZrApCommandPiper::layerFilterSet(Text name)
{
    add({layer, filter, L"_Set", quoted(name), enter}, keeps, 0);
}
void ZrApCommandPiper::layerFilterNewProperty(Text name, Text expression, Text parent)
{
    add({layer, filter, L"_New", L"_Property", parentText(parent), expressionText(expression), quoted(name),
         enter},
        keeps, 0);
}
void ZrApCommandPiper::layerFilterEditPropertyDef(Text name, Text expression)
{
    add({layer, filter, L"_Edit", quoted(name), L"_Def", expressionText(expression), enter}, keeps, 0);
}
void ZrApCommandPiper::layerFilterEditPropertyConvert(Text name)
{
    add({layer, filter, L"_Edit", quoted(name), L"_Convert", enter}, updates, 0);
}
void ZrApCommandPiper::layerFilterNewGroup(Text name, Text parent)
{
    // The enter behind the parent stands for an empty list of layers, so the group starts without
    // any.
    add({layer, filter, L"_New", L"_Group", parentText(parent), enter, quoted(name), enter}, keeps, 0);
}
void ZrApCommandPiper::layerFilterEditGroup(bool adds, Text name, const Names& names)
{
    add({layer, filter, L"_Edit", quoted(name), choice(adds, L"_Add", L"_Delete")}, names, {}, updates);
}
void ZrApCommandPiper::layerFilterEditGroupReplace(Text name, Text parent, const Names& names)
{
    // Replacing means making a group of the same name anew, with "_Yes" for the question about the
    // existing one.
    add({layer, filter, L"_New", L"_Group", parentText(parent)}, names, {quoted(name), L"_Yes"}, updates);
}
void ZrApCommandPiper::layerFilterEditNested(Text name, const Names& names)
{
    add({layer, filter, L"_Edit", quoted(name), L"_Nested"}, names, {}, updates);
}
void ZrApCommandPiper::layerFilterDelete(const Names& names)
{
    add({layer, filter, L"_Delete"}, names, {}, keeps);
}

void ZrApCommandPiper::vplayerFrozen(bool freeze, VPType where, const Names& names,
                                     const ZrDbObjectIdArray& layers)
{
    // Indexed by the value of where; 0 and 1 both mean the current viewport.
    constexpr const wchar_t* words[] = {L"_Current", L"_Current", L"_All", L"_eXcept"};
    // The cast turns a negative number into a huge one, so one comparison catches both ends.
    // Clearing keeps an earlier command from being sent in place of this one.
    if (static_cast<std::size_t>(where) >= std::size(words)) // modules hand over plain numbers
        return m_commands.clear();
    add({viewportLayer, choice(freeze, L"_Freeze", L"_Thaw")}, names, {words[where]}, updates, layers,
        thawKind(freeze, kThawedInViewport));
}
bool ZrApCommandPiper::vplayerColor(const ZrCmColor& colour, bool all, const Names& names)
{
    Answers answers = colourAnswers(colour);
    const bool hasColour = !answers.empty();
    answers.insert(answers.begin(), {viewportLayer, L"_Color"});
    // As in layerColor(), an unusable colour leaves no command behind.
    add(answers, hasColour ? names : Names(), {viewports(all)}, updates);
    return hasColour;
}
void ZrApCommandPiper::vplayerLinetype(Text linetype, bool all, const Names& names)
{
    add({viewportLayer, L"_Ltype", quoted(linetype)}, names, {viewports(all)}, updates);
}
void ZrApCommandPiper::vplayerLineWeight(ZrDb::LineWeight weight, bool all, const Names& names)
{
    add({viewportLayer, L"_Lweight", weightText(weight)}, names, {viewports(all)}, updates);
}
void ZrApCommandPiper::vplayerTransparency(Text percent, bool all, const Names& names)
{
    add({viewportLayer, L"_TRansparency", percent}, names, {viewports(all)}, updates);
}
void ZrApCommandPiper::vplayerPlotStyle(Text style, bool all, const Names& names)
{
    add({viewportLayer, L"_Pstyle", quoted(style)}, names, {viewports(all)}, updates);
}
void ZrApCommandPiper::vplayerViewportVisibilityDefault(bool frozen, const Names& names)
{
    add({viewportLayer, L"_Vpvisdflt"}, names, {choice(frozen, L"_Frozen", L"_Thawed")}, updates);
}
void ZrApCommandPiper::vplayerReset(bool all, const Names& names)
{
    add({viewportLayer, L"_Reset"}, names, {viewports(all)}, updates);
}
void ZrApCommandPiper::vplayerRemoveOverrides(Text property, bool all, const Names& names)
{
    // Left is the property as callers name it, right the option to type. An empty property removes
    // all overrides.
    constexpr const wchar_t* words[][2] = {{L"", L"_All"},
                                           {L"Color", L"_Color"},
                                           {L"LinetypeName", L"_Ltype"},
                                           {L"LineWeight", L"_Lweight"},
                                           {L"Transparency", L"_TRansparency"},
                                           {L"PlotStyleName", L"_Pstyle"}};
    Answers answers = {viewportLayer, L"_RemoveOverrides"};
    for (const auto& [name, word] : words)
        if (property == name)
            answers.push_back(word);
    add(answers, names, {viewports(all)}, updates);
}

// ---- Sending

bool ZrApCommandPiper::okToExecute()
{
    // The stricter of the two tests, used for the queue; the transparent one below guards send()
    // and differs only in what it asks the throat.
    const CCmdThroat* const throat = GetActiveCmdThroat();
    return throat && traffic().blocking == 0 && throat->IsCmdThroatQuiescent();
}

bool ZrApCommandPiper::okToExecuteTransparently()
{
    const CCmdThroat* const throat = GetActiveCmdThroat();
    return throat && traffic().blocking == 0 && throat->IsCmdThroatQuiescentForTransparentCommand();
}

bool ZrApCommandPiper::send(bool atOnce)
{
    if (m_commands.empty())
        return false;
    // The commands stay in the object here, and the answer is true although nothing has gone out.
    // False means only that there was nothing to send.
    if (!okToExecuteTransparently())
        return true;
    // What has waited longer goes first, if the throat is free enough for the queue.
    queueSend();
    // Taken out of the object before the first one runs, so that a call that comes back into it
    // finds nothing to send twice.
    for (const CommandPiperInfo& command : std::exchange(m_commands, {})) {
        constexpr std::size_t named = 35;
        zrtallyUtil()->logModelessLayerItem(command.text.substr(0, named), m_counts == Counts::Nothing);
        // Noted before it is handed over, because do_cmd may start it at once and
        // commandWillStart() then looks for it here.
        traffic().sent.push_back(command);
        ++traffic().active;
        // Commands with 3 and 1 layers raise the total by 4, but only for an object that counts
        // layers.
        traffic().layers += m_counts == Counts::Layers ? command.layerCount : 0;
        if (atOnce)
            do_cmd(command.text, false, false, true, true);
        else
            zrDocManagerPtr()->sendStringToExecute(zrDocManagerPtr()->curDocument(), command.text, true,
                                                   false, false);
    }
    return true;
}

void ZrApCommandPiper::sendModal(Text text)
{
    // Goes past the tests for a free throat and leaves no note in sent, so commandWillStart()
    // can't recognise it.
    do_cmd(text, false, false, true, true);
}

void ZrApCommandPiper::transferCommandsToQueue()
{
    // Appended behind what is already waiting, to keep the order. The object is empty afterwards
    // and can build again.
    std::ranges::move(std::exchange(m_commands, {}), std::back_inserter(traffic().waiting));
}

void ZrApCommandPiper::queueSend()
{
    // The middle test ends the circle: the send() below calls this method again, which returns
    // here.
    if (traffic().waiting.empty() || traffic().isSending || !okToExecute())
        return;
    traffic().isSending = true;
    // One fresh object carries the whole batch. Each command keeps the id it was built with, while
    // counting follows the fresh object's m_counts.
    ZrApCommandPiper all;
    for (CommandPiperInfo& command : std::exchange(traffic().waiting, {}))
        if (isInDrawing(command))
            all.m_commands.push_back(std::move(command));
    all.send();
    traffic().isSending = false;
}

void ZrApCommandPiper::queueClear()
{
    // The running command, the layer total and the number of active commands stay as they are.
    traffic().waiting.clear();
    traffic().sent.clear();
    traffic().blocking = 0;
}

int ZrApCommandPiper::queueCount()
{
    return static_cast<int>(traffic().waiting.size());
}

// ---- What became of them

bool ZrApCommandPiper::commandWillStart(int commandId)
{
    std::vector<CommandPiperInfo>& sent = traffic().sent;
    traffic().running.clear();
    if (sent.empty())
        return false;
    // A copy, taken before the ids are compared, so a foreign command also leaves the oldest sent
    // one in running. With ids 5 and 7 sent, a start of 7 answers false and removes nothing; a
    // start of 5 answers true and leaves 7.
    traffic().running.push_back(sent.front());
    if (sent.front().commandId != commandId)
        return false;
    sent.erase(sent.begin());
    return true;
}

bool ZrApCommandPiper::skipUpdate()
{
    // With nothing in running the answer is false, so the update takes place.
    return !traffic().running.empty() && !traffic().running.front().updates;
}

int ZrApCommandPiper::getRegenLayers(ZrDbObjectIdArray& layers)
{
    if (traffic().running.empty())
        return 0;
    const CommandPiperInfo& command = traffic().running.front();
    // Ids are added to what the caller's array already holds. Null ones are left out, and kind 0
    // adds none.
    for (const ZrDbObjectId id : command.layers)
        if (command.regenKind != 0 && !id.isNull())
            layers.append(id);
    return command.regenKind;
}

void ZrApCommandPiper::commandsSentButNotStartedClear()
{
    // Empties running only; the entries in sent stay and can still be matched.
    traffic().running.clear();
}

bool ZrApCommandPiper::isBlockingCommand(Text name)
{
    // Compared whole and without removing a prefix, so "_ZOOM" isn't found. Names have to arrive
    // in global form and as they are written here.
    constexpr const wchar_t* names[] = {
        L"+LAYER",    L"-LAYER",    L"-INSERT", L"-WBLOCK",  L"3DORBIT",    L"3DCORBIT",     L"3DFORBIT",
        L"3DWALK",    L"3DFLY",     L"3DSIN",   L"3DSWIVEL", L"3DDISTANCE", L"3DZOOM",       L"DGNATTACH",
        L"DGNEXPORT", L"DWFATTACH", L"DXFIN",   L"DXFOUT",   L"EXPORT",     L"EXPORTLAYOUT", L"IMPORT",
        L"INSERT",    L"NAVSWHEEL", L"NEW",     L"OPEN",     L"PAN",        L"SAVE",         L"SAVEAS",
        L"VPLAYER",   L"WBLOCK",    L"ZOOM"};
    return std::ranges::any_of(names, [&name](const wchar_t* each) { return name == each; });
}

void ZrApCommandPiper::setBlockingCommands(int count)
{
    // A negative count is ignored and the old one stays in force.
    if (count >= 0)
        traffic().blocking = count;
}

int ZrApCommandPiper::getBlockingCommands()
{
    return traffic().blocking;
}

void ZrApCommandPiper::setLayerCount(int count)
{
    // Replaces the total, to which send() goes on adding.
    traffic().layers = count;
}

int ZrApCommandPiper::getLayerCount()
{
    return traffic().layers;
}

void ZrApCommandPiper::setNoMuttering(bool quiet)
{
    // Messages are silenced only while commands sent from here are active, so that others keep
    // their output.
    if (traffic().active > 0)
        setSysVarInt(L"NOMUTT", quiet);
}

void ZrApCommandPiper::restoreNoMuttering()
{
    // Held at 0, because a call without a matching send() would otherwise make later commands
    // count as inactive. NOMUTT goes back to 0 each time, even when the count only falls from 2 to
    // 1.
    traffic().active = std::max(traffic().active - 1, 0);
    setSysVarInt(L"NOMUTT", 0);
}
