// Records for undo, written into the current document before something changes. Without a document nothing
// is written.
#pragma once

#include <type_traits>
#include <vector>

#include "base/forward.h"
#include "runtime/ZrString.h"

// What a mode record brings about when it is undone.
namespace UndoMode
{
inline constexpr short None = 0;
inline constexpr short ReloadMenu = 0x4;
inline constexpr short ReloadTablet = 0x8;
inline constexpr short WriteConfiguration = 0x10;
inline constexpr short Regenerate = 0x20;
inline constexpr short LayoutCode = 0x40; // the location is a number: what happened to the layouts
inline constexpr short RegenerateAll = 0x80;
inline constexpr short EstablishUcs = 0x100;
} // namespace UndoMode

// What happened to the layouts. Written before and after it.
namespace LayoutChange
{
inline constexpr int Space = 2; // the window shows another one
inline constexpr int Tiles = 6;
} // namespace LayoutChange

namespace UndoBoundary
{
inline constexpr int SubCommand = 4; // what an Undo option inside a command goes back to
inline constexpr int CommandStart = 8;
inline constexpr int CommandEnd = 16;
inline constexpr int Transaction = 0x800;
} // namespace UndoBoundary

namespace UndoRegen
{
inline constexpr short WhenUndone = 64;
inline constexpr short WhenRedone = 128;
} // namespace UndoRegen

// A part of the document: without what was undone, erased or changed its drawing may cover less than its
// header says.
struct StaleExtents {
    bool mayBeLess[2] = {}; // the model, the sheets
};

// What has changed since the drawing was saved.
namespace DbMod
{
inline constexpr int Entities = 1;
inline constexpr int Symbols = 2;
inline constexpr int Variables = 4;
inline constexpr int Windows = 8;
inline constexpr int Views = 16;
} // namespace DbMod

// The value at the location is written back by undo. Size 0: only the mode counts, and the location is a
// number or null. Other locations must lie in memory that is registered below.
void umode(short flags, const void* location, short size, short markModified);
void umode(short flags, int code, short size, short markModified);
template <class T> void umode(const T& variable, short flags = UndoMode::None)
{
    static_assert(std::is_trivially_copyable_v<T>);
    umode(flags, &variable, sizeof(T), 1);
}
void uscan(bool start, const wchar_t* name,
           const ZrString& command = {}); // a step; the command's global name
void setDbMod(int bits);
int undoSubCommand(int steps = 1); // 0: something was undone

void lispMacroStarting();
void menuMacroStarting(const wchar_t* itemName);
void bagCmdStarting(const wchar_t* commandName);

// Memory that undo may write back to. A record names it by its place in the registration, so it finds the
// value also after a document was switched or an object made anew.
class UndoMemory
{
public:
    struct Block {
        void* start = nullptr; // null: not there now
        int size = 0;
        int number = 0; // of several
    };
    using Find = Block (*)(ZrApDocument* document);
    using FindAll = std::vector<Block> (*)(ZrApDocument* document);

    explicit UndoMemory(Find find);                                                        // of a document
    explicit UndoMemory(FindAll find);                                                     // likewise
    template <class T> explicit UndoMemory(T& variable) : UndoMemory(&variable, sizeof(T)) // of the process
    {
        static_assert(std::is_trivially_copyable_v<T>);
    }
    UndoMemory(void* start, int size);
};
