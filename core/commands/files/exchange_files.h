// Drawings in the exchange format as commands write and read them.
#pragma once

#include <memory>

#include "base/forward.h"
#include "database/exchange_files.h"
#include "documents/ZrApDocument.h"

// How a document writes such files: a part of its globals.
struct ExchangeSettings {
    bool isBinary = false;
    bool onlySelected = false; // the objects of the document's selection
    bool hasThumbnail = false;
    int decimals = 16;
    int version = 33;
};

// What the file has and its drawing lacks: saving over it would lose that. A part of the document's globals.
struct FileHoldsMore {
    ZrString objects;       // in words
    bool isDamaged = false; // nobody knows what else stood there
};
ZrString leftOutOf(const ZrDbExchangeReport& report); // empty: nothing
// The same of any file: what is lost, in words, where the current drawing replaces it.
ZrString lostWithFile(const ZrString& path);
ZrString copyBeside(ZrString path); // "plan_copy.dxf"

bool selectObjects(); // that such a file is to hold. False: none were
[[nodiscard]] Zorv::ErrorStatus dxfout(const wchar_t* fileName, const wchar_t* extension);

// DXFOUT on the command line; null: asks for the name, and how to write. -1: not written.
int dxfoutCommand(const ZrString* fileName);
// How the current document writes from now on. -1: cancelled.
enum class ExchangeContents { Asked, Known }; // whether users may choose objects, too
int getDxfOutOptsFromCmdLine(ZrApDocument::SaveFormat& format,
                             ExchangeContents contents = ExchangeContents::Asked);
ZrDbExchangeOptions exchangeOptions(); // as the user has answered
// Whoever writes a coarse copy for a machine wants no coarse drawing: answers about the form of numbers hold
// while this lives, unless it was the drawing's own file that was written.
class FormOfCopy
{
public:
    FormOfCopy();
    ~FormOfCopy();
    FormOfCopy(const FormOfCopy&) = delete;
    void isOfDrawing() { m_isCopy = false; }

private:
    ExchangeSettings& m_settings;
    const ExchangeSettings m_before;
    bool m_isCopy = true;
};
// After such a file was written: other programs read hardly any release of ours but 12. Those that have made
// the drawing themselves do.
void tellIfHardlyRead(const ZrDbDatabase& drawing);
void promptDxfSettings(int decimals, int isBinary, int hasThumbnail, ZrApDocument::SaveFormat format);

// One line with what the other side can't hold; nothing when there was none.
void tellLeftOut(const ZrDbExchangeReport& report, unsigned message);
// A new drawing, the caller's. False: it couldn't be read, and the user was told why and where.
bool readDxfFile(const wchar_t* fileName, ZrDbDatabase*& database);
// Also other files of drawings. Null: it couldn't be read; `why` stays eOk when the user was told.
std::unique_ptr<ZrDbDatabase> readDrawing(const ZrString& path, Zorv::ErrorStatus* why = nullptr);
Zorv::ErrorStatus doOpenDxfFile(const wchar_t* fileName, ZrDbDatabase*& database, ZrDbExchangeReport& report);
// For what came in: whoever sees nothing of it, or just a corner, would think that no more did.
void showIfOutOfSight(const ZrDbExtents& extents);
// DXFIN on the command line: into the current drawing. Null: asks for the name. 1: done.
int doDxfFileOldWay(const wchar_t* fileName);

// Figures of a binary exchange file (.dxb), as objects or as a new block. False: nothing came in, and the
// user was told why.
bool dxbin(const wchar_t* fileName, const ZrString& blockName = {});
void dxbincmd();
