// What picked objects, or the selected letters of the text that is being written, would look like with a
// value that the user has not chosen yet, while he looks through a list (PROPERTYPREVIEW).
#pragma once

class ZrDiContext;
class ZrRxProperty;
class ZrRxValue;

void previewProperty(ZrDiContext* context, const ZrRxProperty& property, const ZrRxValue& value);
void endPropertyPreview(); // they are what they were
