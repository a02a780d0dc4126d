// IMAGEATTACH and PDFATTACH: pictures and pages of documents lie in the drawing, and stay in their files.
#pragma once

void attachPicture();
