#include "app/net/account/StoredSecrets.h"
#include "app/shell/platform/AppController.h"

#include <gtk/gtk.h>

#include <clocale>

int main(int argc, char** argv) {
    // The user's language, but numbers in files and messages keep their decimal point.
    std::setlocale(LC_ALL, "");
    std::setlocale(LC_NUMERIC, "C");
    gtk_disable_setlocale();
    protectStoredSecrets();
    return AppController().run(argc, argv);
}
