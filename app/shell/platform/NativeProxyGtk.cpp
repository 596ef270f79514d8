#include "app/shell/platform/NativeProxyGtk.h"

#include <gtk/gtk.h>

void NativeProxyGtk::openUrlInSafariView(const std::string& url) {}
