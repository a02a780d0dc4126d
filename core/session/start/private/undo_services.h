// What the histories of documents ask of the editor.
#pragma once

void serveUndo();
