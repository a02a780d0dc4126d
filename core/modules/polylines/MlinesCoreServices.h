// What dialogs for multiline styles ask and do.
#pragma once

#include <vector>

#include "polylines/mlines.h"
#include "runtime/status.h"
#include "runtime/ZrDbObjectId.h"
#include "runtime/ZrString.h"

class ZrCmColor;
class ZrDbMlineStyle;

// Styles of the current drawing. A copy doesn't take the name.
Zorv::ErrorStatus getMlStyleFromDbByName(const wchar_t* name, ZrDbMlineStyle& style);
Zorv::ErrorStatus setMlStyleNameInDbByObjId(ZrDbObjectId style, const wchar_t* name); // eKeyExists

class MlinesCoreServices
{
public:
    // What became of a file, or of a style in it.
    enum Result : int { Good = 0, NoStyle = 1, NotUsable = 7, NoFile = 8, NothingRead = 9, InUse = 10 };

    // Styles of the current drawing.
    bool isStyleAlterable(const wchar_t* name) const; // no multiline has it
    bool isValidStyleName(const wchar_t* name) const;
    ZrString getLinetypeNameForDisplay(ZrDbObjectId linetype) const;

    // Colours as the dialogs paint them: red in the lowest byte, then green and blue.
    void getDisplayBgColor(ZrCmColor& color) const;
    void adjustColorToBg(unsigned* color, unsigned background) const; // so that it can be seen

    // Files of styles. Positions lead to the last record of each name.
    ZrString getDefaultMlnFilename() const;
    Result mlnFileReadStyles(const wchar_t* path, std::vector<ZrString>& names,
                             std::vector<long long>& positions) const;
    Result loadAndUpdateMlnStyle(const wchar_t* path, long long position) const; // into the drawing
    ZrString showOpenMlnFileDialog(const wchar_t* byDefault) const;              // empty: cancelled
    Result showSaveDialog(ZrDbObjectId style, ZrString& path) const; // a record of that name is replaced

    void processMlEditCommand(MlEditCommandCode code) const; // until the user ends it
};
MlinesCoreServices* getMlinesCoreServices();
