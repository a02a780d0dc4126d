#pragma once

class ZrDbMlineStyle;
class ZrString;

// The last record of that name in a file. False: there is none.
bool readMlStyleNamed(const ZrString& path, const ZrString& name, ZrDbMlineStyle& style);
