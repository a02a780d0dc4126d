// Shows a page in the drawing window until the user has seen enough.
#pragma once

class PagePicture;

enum class PreviewEnd { Closed, Plots }; // what the user wants next

PreviewEnd showPreview(const PagePicture& page);
bool isPreviewShown();
