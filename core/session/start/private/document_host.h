// Answers what the display asks about documents and their locks.
#pragma once

class IZrRgDocHost;

IZrRgDocHost& documentHost();
