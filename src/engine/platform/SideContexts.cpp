#include "engine/platform/SideContexts.h"

#include <epoxy/egl.h>
#include <mutex>
#include <string_view>

namespace engine {
namespace {

bool IsSoftware(EGLDeviceEXT device) {
    const char* abilities = eglQueryDeviceStringEXT(device, EGL_EXTENSIONS);
    return abilities &&
           std::string_view(abilities).find("EGL_MESA_device_software") != std::string_view::npos;
}

// Finds an EGL display for the driver that draws with the processor. An offscreen window may already use one;
// closing that one here would close the window's as well, so this looks for another.
EGLDisplay FindDisplay() {
    if (!epoxy_has_egl()) return EGL_NO_DISPLAY;
    for (const char* needed :
         {"EGL_EXT_device_enumeration", "EGL_EXT_platform_device", "EGL_MESA_platform_surfaceless"}) {
        if (!epoxy_has_egl_extension(EGL_NO_DISPLAY, needed)) return EGL_NO_DISPLAY;
    }
    EGLDeviceEXT devices[16];
    EGLint count = 0;
    eglQueryDevicesEXT(16, devices, &count);
    for (EGLint i = 0; i < count; i++) {
        if (!IsSoftware(devices[i])) continue;
        EGLDisplay display = eglGetPlatformDisplayEXT(EGL_PLATFORM_DEVICE_EXT, devices[i], nullptr);
        if (display != eglGetCurrentDisplay()) return display;
    }
    return eglGetPlatformDisplayEXT(EGL_PLATFORM_SURFACELESS_MESA, EGL_DEFAULT_DISPLAY, nullptr);
}

} // namespace

static int connected = 0; // how many `SideContexts` share the connection to the driver
static std::mutex connecting;

SideContexts::SideContexts() : display(FindDisplay()) {
    std::lock_guard guard(connecting);
    if (display && !eglInitialize(display, nullptr, nullptr)) display = nullptr;
    if (display) connected++;
}

SideContexts::~SideContexts() {
    std::lock_guard guard(connecting);
    if (display && --connected == 0) eglTerminate(display);
}

bool SideContexts::Enter() {
    constexpr EGLint Version[] = {EGL_CONTEXT_MAJOR_VERSION, 4, EGL_CONTEXT_MINOR_VERSION, 5, EGL_NONE};
    if (!display || !eglBindAPI(EGL_OPENGL_API)) return false;
    EGLContext context = eglCreateContext(display, EGL_NO_CONFIG_KHR, EGL_NO_CONTEXT, Version);
    if (context && eglMakeCurrent(display, EGL_NO_SURFACE, EGL_NO_SURFACE, context)) return true;
    if (context) eglDestroyContext(display, context);
    return false;
}

void SideContexts::Leave() {
    EGLContext context = eglGetCurrentContext();
    eglMakeCurrent(display, EGL_NO_SURFACE, EGL_NO_SURFACE, EGL_NO_CONTEXT);
    eglDestroyContext(display, context);
    eglReleaseThread();
}

} // namespace engine
