#pragma once

class CRV_VexoPage;

// The commands that make one shape of the selected areas. What lies on a card stays there, in one
// group with it: dashed folds, names that are drawn. Each gives the text that tells why nothing
// changed, or 0.
int UniteAreas(CRV_VexoPage& page);
int IntersectAreas(CRV_VexoPage& page);  // nothing else stays
int ExcludeAreas(CRV_VexoPage& page);
int FrontMinusBack(CRV_VexoPage& page);
int BackMinusFront(CRV_VexoPage& page);
