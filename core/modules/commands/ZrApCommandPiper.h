// A host's layer palette changes nothing itself: what the user does there becomes the command that he could
// have typed.
//
//     ZrApCommandPiper layers(id);
//     layers.layerOn(false, {L"Walls", L"Doors"});
//     layers.send();
//
// While the command line is busy, commands may wait in a queue that all drawings share.
#pragma once

#include <vector>

#include "database/ZrDbObject.h"
#include "gi/lineweight.h"
#include "runtime/ZrString.h"

class ZrCmColor;

struct CommandPiperInfo {
    ZrString text;
    int commandId = 0;    // the palette's
    bool updates = false; // the palette reads the layers anew when the command has ended
    int layerCount = 0;
    ZrDbObjectIdArray layers; // it is dropped when one of them has gone before it is sent
    int regenKind = 0;        // the palette's: what is drawn anew when it ends
};

class ZrApCommandPiper
{
public:
    using Text = const ZrString&;
    using Names = ZrArray<ZrString>; // empty ones are passed over
    enum VPType { kCurrentViewport, kActiveViewport, kAllViewports, kOtherViewports };
    static constexpr int kThawed = 1, kThawedInViewport = 4097; // kinds of regeneration while REGENMODE is 0

    enum class Counts { Layers, Nothing };
    explicit ZrApCommandPiper(int commandId = 0, Counts counts = Counts::Layers)
        : m_commandId(commandId), m_counts(counts)
    {
    }

    // What was built before is replaced. Names that hold a line end or other control characters build
    // nothing: they would type further commands.
    void layerClose();
    void layerCurrent(Text name);
    void layerNew(Text name);
    void layerMerge(Text target, const Names& names);
    void layerTemplate(Text from, Text to, bool first, bool second);
    void layerRename(Text newName, Text oldName);
    void layerOffCurrent(Text name);
    void layerDelete(const Names& names);
    void layerOn(bool on, const Names& names);
    void layerFrozen(bool freeze, const Names& names, const ZrDbObjectIdArray& layers);
    void layerLocked(bool lock, const Names& names);
    bool layerColor(const ZrCmColor& colour, const Names& names); // false: no layer can have it
    void layerLinetype(Text linetype, const Names& names);
    void layerLineWeight(ZrDb::LineWeight weight, const Names& names);
    void layerTransparency(Text percent, const Names& names);
    void layerPlotStyle(Text style, const Names& names);
    void layerPlot(bool plot, const Names& names);
    void layerDescription(Text text, bool isNew, const Names& names); // not new: replaces others unasked
    void layerReconcile(const Names& names);

    void layerFilterRename(Text newName, Text oldName);
    void layerFilterSet(Text name);
    void layerFilterNewProperty(Text name, Text expression, Text parent);
    void layerFilterEditPropertyDef(Text name, Text expression);
    void layerFilterEditPropertyConvert(Text name);
    void layerFilterNewGroup(Text name, Text parent);
    void layerFilterEditGroup(bool add, Text name, const Names& names);
    void layerFilterEditGroupReplace(Text name, Text parent, const Names& names);
    void layerFilterEditNested(Text name, const Names& names);
    void layerFilterDelete(const Names& names);

    // In viewports. `all`: in all of them, else in the current one.
    void vplayerFrozen(bool freeze, VPType where, const Names& names, const ZrDbObjectIdArray& layers);
    bool vplayerColor(const ZrCmColor& colour, bool all, const Names& names);
    void vplayerLinetype(Text linetype, bool all, const Names& names);
    void vplayerLineWeight(ZrDb::LineWeight weight, bool all, const Names& names);
    void vplayerTransparency(Text percent, bool all, const Names& names);
    void vplayerPlotStyle(Text style, bool all, const Names& names);
    void vplayerViewportVisibilityDefault(bool frozen, const Names& names);
    void vplayerReset(bool all, const Names& names);
    void vplayerRemoveOverrides(Text property, bool all,
                                const Names& names); // "Color", "LineWeight"…; empty: all

    // Sending. They stay here while the command line can't take them: queue them, or send again.
    const std::vector<CommandPiperInfo>& commands() const { return m_commands; }
    bool send(bool atOnce = false); // false: there is nothing to send
    static bool okToExecute();
    static bool okToExecuteTransparently();
    static void sendModal(Text text);
    void transferCommandsToQueue();
    static void queueSend(); // as soon as nothing runs
    static void queueClear();
    static int queueCount();

    // The palette hears commands start and end, and asks what they were.
    static bool commandWillStart(int commandId); // it is the oldest one that was sent
    static bool skipUpdate();                    // of the palette
    static int getRegenLayers(ZrDbObjectIdArray& layers);
    static void commandsSentButNotStartedClear();

    // While commands like OPEN run, nothing is sent; the palette counts them.
    static bool isBlockingCommand(Text name);
    static void setBlockingCommands(int count);
    static int getBlockingCommands();
    static void setLayerCount(int count); // of the layers in all commands that were sent
    static int getLayerCount();
    static void setNoMuttering(bool quiet); // NOMUTT, while a command of a palette is on its way
    static void restoreNoMuttering();       // one has ended

private:
    using Answers = std::vector<ZrString>;
    void add(const Answers& answers, bool updates, int layerCount);
    // The names stand between the answers.
    void add(const Answers& before, const Names& names, const Answers& behind, bool updates,
             const ZrDbObjectIdArray& layers = {}, int regenKind = 0);

    int m_commandId;
    Counts m_counts; // what it sends
    std::vector<CommandPiperInfo> m_commands;
};
