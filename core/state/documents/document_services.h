// Small things that opening, saving and idle work share.
#pragma once

#include <memory>

#include "base/forward.h"

class CZrUiPathname;
class ZrPlDSDData;

// Looks at the memory that is left before and while a command runs.
class ZrLowMemCheckHelper
{
public:
    bool isCmdCancelled();
    void lmcBeginCmd() {}
    void lmcEndCmd() {}
    bool lmcForUsrbrk(bool& cancel);
};
int getReservedMemSize(); // megabytes

// What export and import hand to the dialog that asks for a file.
class ZrApFileSelectExtraData
{
public:
    virtual ~ZrApFileSelectExtraData() = default;
};

class ZrApExportFileSelectExtraData : public ZrApFileSelectExtraData
{
public:
    ZrApExportFileSelectExtraData();
    ~ZrApExportFileSelectExtraData() override;
    ZrPlDSDData* getPlDSDData();

private:
    std::unique_ptr<ZrPlDSDData> m_data;
};

class ZrApInternalFlagsFileSelectExtraData : public ZrApFileSelectExtraData
{
public:
    void setIsPreviewEnabled(bool enabled);
    bool getIsPreviewEnabled(bool& enabled) const; // false: nobody said

private:
    bool m_isGiven = false;
    bool m_isEnabled = false;
};

enum PreviewSaveMode : short { kNoPreview = 0, kSavePreview = 1 };
PreviewSaveMode previewGetSaveMode();
PreviewSaveMode previewSetSaveMode(PreviewSaveMode mode); // the one before

bool smioAskUserToUpdateFonts(int missing);

// The current document's name and folder. Without a document: null, or an empty text.
ZrString cGetDocumentPrefixStr();
const CZrUiPathname* cGetDocumentName();
const wchar_t* cGetDocumentNameStr();
ZrString cGetDocumentNameStrNoExt();
const wchar_t* cGetInitialView();
void cSetInitialView(const wchar_t* name);
