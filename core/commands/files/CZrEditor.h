// Puts the editor into order for one document, and reads or makes the drawing that it shows.
#pragma once

#include <memory>

#include "documents/drawing_start.h"
#include "documents/ZrApDocManager.h"

// 0, or -1: there is no drawing to work on.
int InitEditor(ZrApDocImpDocument& document, ZrDwgInitType type, const wchar_t* password,
               const ZrApDocManager::DocOpenParams* params);

void ResetDocForNextDrawing(ZrApDocImpDocument& document);

class CZrEditor
{
public:
    explicit CZrEditor(ZrApDocImpDocument* document); // null: the current one

    // 0, or -1: the document has no drawing.
    int InitializeDwgEditor(ZrDwgInitType type, const wchar_t* password,
                            const ZrApDocManager::DocOpenParams* params);
    int EditorInitializationEngine(ZrDwgInitType type, const wchar_t* password,
                                   const ZrApDocManager::DocOpenParams* params);
    bool EditorSetDocDbGlobals(ZrDbDatabase* database);
    void swapIn(std::unique_ptr<ZrDbDatabase> database);

    void EditorSetEntryValues(ZrDwgInitType& type);
    void EditorTimeInit();
    void EditorSetZorvDefaults(ZrDbDatabase* database);
    void InitializeCurrentViewport(ZrDwgInitType type);
    void EditorSetInitialView();
    void EditorInitializationFailure(int flags); // 1: the drawing goes too

private:
    bool readDrawing(const wchar_t* password);

    ZrApDocImpDocument* m_document;
    ZrDocGlobals* m_globals;
    bool m_openCancelled = false;
    bool m_announce = false; // recovery tells on the command line what it does
};

// Nothing was drawn in it, and it came from no file.
bool isUntouchedNewDrawing();
// Becomes the drawing of the current document, which shows it from then on; the old one is deleted, and
// nothing before can be undone. False: null.
bool zredSwapInDatabase(ZrDbDatabase* database);

// Errors that would end the program are collected while a file is closed or recovered.
bool reportFatalOpenError(ZrDbObjectId id, Zorv::ErrorStatus status);

namespace EdInit
{
void pushAllowingFatalOpenErrors();
bool popAllowingFatalOpenErrors(); // true: there was one
} // namespace EdInit
