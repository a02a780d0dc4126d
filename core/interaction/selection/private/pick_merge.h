// What a pick does to the objects that are selected already, and what a window finds that was drawn in place
// of one.
#pragma once

#include "reporting/command_telemetry.h"
#include "selected/SSet.h"

struct PickedWindow;
struct upacket;
class SelectionJournal;
class ZrQueryEntity;

// Keys held at a pick, in upacket::resultBits.
namespace PickKey
{
inline constexpr unsigned Other = 0x8;   // Shift: removes, or begins no new selection
inline constexpr unsigned Which = 0x200; // of several that lie there
inline constexpr unsigned Part = 0x8000;
inline constexpr unsigned AnyPart = 0x10000; // also of kinds that the user has switched off
// Devices that only click, and those that only draw windows.
inline constexpr unsigned NoWindow = 0x40000;
inline constexpr unsigned OnlyWindow = 0x80000;
} // namespace PickKey

namespace PickAuto
{
inline constexpr int WindowsBegin = 1;  // where nothing lies
inline constexpr int AlsoOnObjects = 2; // when the pointer is drawn away with its button down
} // namespace PickAuto

enum class PickMerge { Add, Replace, Toggle, Remove };

// PICKADD 0 and 3: a pick begins anew, and with Shift it adds or removes. Else a pick adds, and with Shift it
// removes. A finger or a stylus adds or removes.
PickMerge mergeOfPick(const upacket& packet);
PickMerge settled(PickMerge merge, const SSet& found, const SSet& selected); // never Toggle

// An entry against a set: what the set holds of it, and what is new. One of both may be empty.
struct SplitEntry {
    ent_id known, fresh;
};
SplitEntry filterDuplicatesHelper(const SSet& set, const ent_id& entry);

// The place of the same object, whole or in parts as the entry is. The last one, where it stands twice.
int placeOfKind(const SSet& set, const ent_id& entry, bool allowsDuplicates);

// Into the set, or out of it, shown or not. A whole object takes the place of its parts, and parts that of
// the whole; a part is only taken out of parts. The journal may be null.
struct MergeOptions {
    bool highlight = true;
    bool allowsDuplicates = false;
    SelectionJournal* journal = nullptr;
    int partFlags = 0; // that filters of parts are told (SelectionFilterFlag); 0: they aren't asked
};
int kOpAddSelection(const SSet& found, SSet& selected, const MergeOptions& options);    // how many were there
int kOpRemoveSelection(const SSet& found, SSet& selected, const MergeOptions& options); // how many went

// For who counts them: taken down before they are merged.
CanvasActionTelemetryReporter::PickedObjects pickedObjects(const SSet& found, int subMode, bool isAdded);

// Bits of requests (InputControl). Objects are picked where they lie, so picks keep away from every snap.
unsigned unsnapped();
unsigned typedWindow(); // Enter gives it up
unsigned openWindow();  // whose first corner is the last point

SSet& searchDrawn(ZrQueryEntity& query, const PickedWindow& window, int flags, int rejectMask);
