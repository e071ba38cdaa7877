#pragma once

class CRV_VexoObjectGroup;

// Many programs write a QR code as a shape for each of its squares, or for those that stand side by
// side. The knife would cut it into them: this makes one shape of each such code in the drawing.
// Returns ImportNotes.
[[nodiscard]] unsigned JoinScanCodes(CRV_VexoObjectGroup& drawing);
