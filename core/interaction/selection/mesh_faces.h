// With Ctrl the user picks the face of a mesh that lies under the pointer, also where no line is.
#pragma once

void startPickingMeshFaces(); // in all documents from now on
void stopPickingMeshFaces();
