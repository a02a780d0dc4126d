// Dimensions that were moved themselves, as a whole or at one end. They still measure what they are tied to.
#pragma once

#include "text/annotation_losses.h"
#include "text/annotation_round.h"

// Before any of them follows, but after the surfaces.
void settleFeet(ZrDbObjectId dimension, const AnnotationRound& round, AnnotationLosses& losses);
// An end on the sheet that nothing holds shows a place of the model all the same, and goes on showing it.
void takeFreeFeetWithView(ZrDbObjectId ties, const ChangedObjects& changed, const AnnotationRound& round);
