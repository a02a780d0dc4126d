#pragma once

class ZrApDocImpDocument;

ZrApDocImpDocument* currentDocument(); // null: none is open
