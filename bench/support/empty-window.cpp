// A window with nothing but a GL area in one colour: what any start of the program takes at least.

#include <GLES2/gl2.h>
#include <gtk/gtk.h>

int main(int argc, char** argv) {
    GtkApplication* application = gtk_application_new(nullptr, G_APPLICATION_NON_UNIQUE);
    g_signal_connect(application, "activate", G_CALLBACK(+[](GtkApplication* application) {
                         GtkWidget* window = gtk_application_window_new(application);
                         gtk_window_set_default_size(GTK_WINDOW(window), 375, 667);
                         GtkWidget* area = gtk_gl_area_new();
                         gtk_gl_area_set_use_es(GTK_GL_AREA(area), true);
                         g_signal_connect(area, "render", G_CALLBACK(+[]() -> gboolean {
                                              glClearColor(0, 0.5F, 0, 1);
                                              glClear(GL_COLOR_BUFFER_BIT);
                                              return true;
                                          }),
                                          nullptr);
                         gtk_window_set_child(GTK_WINDOW(window), area);
                         gtk_window_present(GTK_WINDOW(window));
                     }),
                     nullptr);
    return g_application_run(G_APPLICATION(application), argc, argv);
}
