// Where each built-in command begins. Entries that only pass a code on, and those whose command isn't built
// yet, stand in entry_rows.inc.
#include "commandloop/Command.h"
#include "commandloop/listings.h"
#include "database/classic_print.h"
#include "gizmos/ZrGzManager.h"
#include "hostui/command_dialogs.h"
#include "polylines/mlines.h"
#include "settings/product_texts.h"
#include "snapping/mode_words.h"
#include "solidediting/solid_commands.h"
#include "variables/system_variables.h"

// Reads the command table once just to declare the entry of each row; the definitions follow below
// and from entry_rows.inc.
#define ZR_COMMAND(name, localName, entry, leaveOut, flags) void entry();
#include "commandtable/command_rows.inc"
#undef ZR_COMMAND

// Defines a complete entry whose only work is to hand its code to docmdOld().
#define ZR_ENTRY(entry, code)                                                                                \
    void entry()                                                                                             \
    {                                                                                                        \
        Command::docmdOld(code);                                                                             \
    }
// All entries of this kind make the same call with an empty name, so they differ only in what they
// are called.
#define ZR_WAITS(entry)                                                                                      \
    void entry()                                                                                             \
    {                                                                                                        \
        Command::dodo_command(L"");                                                                          \
    }
#include "commandtable/entry_rows.inc"

// Deliberately empty: the command can be called and changes nothing.
void ccASSERTDIA() {}

void cchPKFSTGROUP() {}

void ccZrGzDragAction()
{
    ZrGzService::DraggerAction();
}

// The cc and cch entries both lead to the command line form, so neither opens a dialog.
void ccMLEDIT()
{
    mleditCli();
}
void cchMLEDIT()
{
    mleditCli();
}

void ccOFFSETEDGE()
{
    offsetEdgeCmd();
}

void ccSRFEXTRACTCURVE()
{
    surfExtractCurveCmd();
}

void ccPROJECTGEOM()
{
    projectGeometryCommand();
}

void ccABOUT()
{
    // The lambda is the answer in text, for when no dialog is shown: the product and ZORVVER on a
    // line of their own.
    runInDialogOr<ZrApHostDialogAboutBox>(
        [] { aprintf(L"\n%s %s\n", thisProduct(), getSysVarString(L"ZORVVER")); });
}

void ccACCESS_SUBCTR()
{
    ZrApHostDialogAccessSubCtr::instance()->showDialog(nullptr);
}

void cclGROUP()
{
    // Without a dialog from the host, the command goes on at the command line through cchGROUP().
    if (!ZrApHostDialogGroup::instance()->isAvailable())
        return cchGROUP();
    ZrApHostDialogGroup::instance()->showDialog(nullptr);
}

void ccLISTCOMMANDS()
{
    zredListRegisteredCmds(nullptr);
}

// The dialog needs a host that shows one.
void ccOSNAP()
{
    osnapCmd();
}
void cchOSNAP()
{
    osnapCmd();
}
// Object snaps in 3D have a routine of their own; both entries share it, as those of OSNAP do.
void cc3DOSNAP()
{
    osnap3dCmd();
}
void cch3DOSNAP()
{
    osnap3dCmd();
}
