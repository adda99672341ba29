/*
 * Fills the table `gl` with addresses from SDL and answers questions about the context. An OpenGL
 * context must be current before Gl_Load, and Gl_Load must succeed before other code calls through
 * the table.
 */
#include "renderer/gl.h"

#include <SDL3/SDL_video.h>
#include <cstring>

GlApi gl;

template <class F> static bool find(F& function, const char* name) {
    function = reinterpret_cast<F>(SDL_GL_GetProcAddress(name));
    return function != nullptr;
}

int Gl_Load() {
    bool complete = true;
// `&=` doesn't stop at the first failure, so the remaining functions are still looked up.
#define VEK_GL_FIND(name) complete &= find(gl.name, "gl" #name);
    VEK_GL_FUNCTIONS(VEK_GL_FIND)
    if (!complete) return 0;
#undef VEK_GL_FIND
// The result is ignored here: an optional function that isn't found stays null and doesn't make
// the load fail.
#define VEK_GL_FIND(name) find(gl.name, "gl" #name);
    VEK_GL_OPTIONAL_FUNCTIONS(VEK_GL_FIND)
#undef VEK_GL_FIND
    GLint major = 0, minor = 0;
    // Contexts before OpenGL 3.0 don't know these two queries. Both numbers then stay 0, and so
    // does the result, which callers read as a failed load.
    gl.GetIntegerv(GL_MAJOR_VERSION, &major);
    gl.GetIntegerv(GL_MINOR_VERSION, &minor);
    return 10 * major + minor;
}

// Asks for the names one by one, since core contexts no longer offer them as a single string.
// Whole names are compared, so the beginning of a longer name doesn't match.
bool Gl_HasExtension(const char* name) {
    GLint count = 0;
    gl.GetIntegerv(GL_NUM_EXTENSIONS, &count);
    for (GLint i = 0; i < count; ++i) {
        const GLubyte* found = gl.GetStringi(GL_EXTENSIONS, static_cast<GLuint>(i));
        if (found && !std::strcmp(reinterpret_cast<const char*>(found), name)) return true;
    }
    return false;
}
