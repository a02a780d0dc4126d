#pragma once

int InPaperSpaceWindow(); // 1: the user works on the sheet of a layout, not in one of its viewports
