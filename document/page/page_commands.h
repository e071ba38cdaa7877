#pragma once

class CRV_VexoObject;
class CRV_VexoPage;

// The editing commands that work on what is selected on a page.

// Each object moves among the layers of its own folder.
void PageBringToFront(CRV_VexoPage& page);
void PageBringForward(CRV_VexoPage& page);
void PageSendBackward(CRV_VexoPage& page);
void PageSendToBack(CRV_VexoPage& page);

// In front of all that is there, and selected; a folder goes with the last thing in it. Without a
// selection the current layer goes.
void PageSendLayersTo(CRV_VexoPage& page, CRV_VexoPage& target);

// Permanent: a text with the path it runs along.
bool PageGroupSelection(CRV_VexoPage& page, bool permanent);
void PageUngroupSelection(CRV_VexoPage& page);
// Frees the members and removes the group itself; the members' layers stay where they are.
bool PageDissolveGroup(CRV_VexoPage& page, CRV_VexoObject& group, bool recursive);

void PageSelectionTextToPath(CRV_VexoPage& page);
