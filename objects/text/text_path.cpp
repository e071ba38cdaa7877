#include "document/object/path_object.h"
#include "objects/text/text.h"

void CRV_VexoObjectGroupTextPath::SetPathObject(CRV_VexoObjectPath* path) {
    if (path_ && !path) {
        for (int i = 0; i < CountLetters(); ++i) GetLetter(i).LeaveLine();
    }
    path_ = path;
}

void CRV_VexoObjectGroupTextPath::AttachToPath() {
    if (path_) PlaceLetters(0);
}

// The shape's line as the text sees it, before its own transform.
void CRV_VexoObjectGroupTextPath::LayOut(int from) {
    const bool has_line = path_ && !path_->sub_paths.empty();
    if (!has_line) {
        // Without a path the letters stay where they are, and new ones follow in a straight line.
        for (int i = std::max(from, 1); i < CountLetters() && i == GetCursor() - 1; ++i)
            GetLetter(i).PlaceBehind(GetLetter(i - 1));
        return;
    }
    const MeasuredLine line(*path_, MatrixInverse(MatrixAsStored(transform)));
    for (int i = from; i < CountLetters(); ++i)
        GetLetter(i).PlaceOnLine(line,
                                 path_->start_distance + GetLetter(i).way * InternalUnitsPerInch);
}

double CRV_VexoObjectGroupTextPath::GetStartLength() const {
    return path_ ? path_->start_distance : 0;
}

bool CRV_VexoObjectGroupTextPath::SetStartLength(double length) {
    if (!(length >= 0 && length < EmptyFrameBounds.min_x)) return false;
    if (path_ && Change(path_->start_distance, length)) AttachToPath();
    return true;
}

CRV_Point CRV_VexoObjectGroupTextPath::GetStart() const {
    if (!path_ || path_->sub_paths.empty()) return CRV_VexoObjectGroupText::GetStart();
    const MeasuredLine line(*path_, MatrixInverse(MatrixAsStored(transform)));
    return MatrixTransformPoint(ObjectGetWorldMatrix(*this), line.At(path_->start_distance).point) *
           (1 / InternalUnitsPerInch);
}

void CRV_VexoObjectGroupTextPath::ApplyMatrix(const CRV_Matrix3& matrix, bool store) {
    CRV_VexoObjectGroupText::ApplyMatrix(matrix, store);
    if (store) AttachToPath();
}
