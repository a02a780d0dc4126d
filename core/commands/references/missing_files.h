// Drawings, pictures and pages that the current drawing shows and whose files can't be found.
#pragma once

#include "runtime/ZrString.h"

ZrString namesOfMissingPictures();    // and of pages
ZrString namesOfOutdatedReferences(); // changed since they were loaded, here or by others
bool isOutdatedReference(const ZrString& name);
void tellOfMissingFiles(bool mayAsk); // when it has opened; the user may name another place for them
void tellOfOtherFiles();              // that are shown, but aren't those that were attached
void tellIfOtherIsBeside(const ZrString& typed, const ZrString& taken); // the drawing: of the same name
void tellOfOtherContents(); // of pictures whose files have changed since this was told

// While it lives, drawings open without a word of these: their plots tell what the sheets lack.
class MissingFilesUntold
{
public:
    MissingFilesUntold();
    ~MissingFilesUntold();
    MissingFilesUntold(const MissingFilesUntold&) = delete;
    MissingFilesUntold& operator=(const MissingFilesUntold&) = delete;
};
