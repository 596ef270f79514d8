#include "app/net/account/StoredSecrets.h"
#include "app/shell/platform/AppController.h"

#include <gtk/gtk.h>

#include <clocale>
#include <malloc.h>

int main(int argc, char** argv) {
    // A hub's recordings are larger than this, and what they took goes back to the system. Pictures are smaller: theirs
    // stays, since fresh memory costs more than to fill it.
    mallopt(M_MMAP_THRESHOLD, 8 << 20);
    mallopt(M_TRIM_THRESHOLD, 16 << 20);
    // The user's language, but numbers in files and messages keep their decimal point.
    std::setlocale(LC_ALL, "");
    std::setlocale(LC_NUMERIC, "C");
    gtk_disable_setlocale();
    protectStoredSecrets();
    return AppController().run(argc, argv);
}
