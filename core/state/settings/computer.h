// The computer that the program runs on.
#pragma once

int machinit(); // finds out what the two below tell
const wchar_t* cfgmachine();
const wchar_t* machine(); // name, version and processor, for the start-up banner
