// IMAGEATTACH and PDFATTACH: pictures and pages of documents lie in the drawing, and stay in their files.
#pragma once

#include "runtime/ZrString.h"

void attachPicture();
void attachPdfPage();

// By the numbers of its messages. Empty: the user gives up, or knows why not.
ZrString askPictureFile(unsigned title, unsigned question);
