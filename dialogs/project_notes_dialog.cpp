#include "dialogs/project_notes_dialog.h"

namespace {

constexpr int kTitle = 1292, kAuthor = 1293, kEmail = 1294, kWebsite = 1295, kNotes = 1296;

}  // namespace

bool CRV_VexoProjectNotesDialog::OnInitDialog() {
    Bind(kTitle, notes_.title);
    Bind(kAuthor, notes_.author);
    Bind(kEmail, notes_.email);
    Bind(kWebsite, notes_.website);
    Bind(kNotes, notes_.notes);
    return true;
}
