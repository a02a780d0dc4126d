// Texts of several lines, as they are typed at the command line.
#pragma once

#include "runtime/ZrString.h"

// A line as it is meant: "\U+2205" and its kind are characters that no keyboard has. False: cancelled.
bool askTextLine(const ZrString& question, ZrString& line);

// More paragraphs behind the first one, until an empty line. False: cancelled.
bool askFurtherParagraphs(ZrString& contents);
