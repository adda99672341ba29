// OpenGL's functions: gl.Clear(...) is glClear.
#pragma once
#define GL_GLEXT_PROTOTYPES
#include <SDL3/SDL_opengl.h>

// clang-format off
#define VEK_GL_FUNCTIONS(F)                                                                                                                  \
    F(ActiveTexture) F(AttachShader) F(BeginQuery) F(BindAttribLocation) F(BindBuffer) F(BindFramebuffer) F(BindRenderbuffer) F(BindTexture) \
    F(BindVertexArray) F(BlendColor) F(BlendEquationSeparate) F(BlendFuncSeparate) F(BlitFramebuffer) F(BufferData) F(BufferSubData)         \
    F(CheckFramebufferStatus) F(Clear) F(ClearColor) F(ColorMask) F(CompileShader) F(CreateProgram) F(CreateShader) F(DeleteBuffers)         \
    F(DeleteFramebuffers) F(DeleteProgram) F(DeleteQueries) F(DeleteRenderbuffers) F(DeleteShader) F(DeleteTextures) F(DeleteVertexArrays)   \
    F(DepthFunc) F(DepthMask) F(Disable) F(DrawArrays) F(Enable) F(EnableVertexAttribArray) F(EndQuery) F(FramebufferRenderbuffer)           \
    F(FramebufferTexture2D) F(GenBuffers) F(GenFramebuffers) F(GenQueries) F(GenRenderbuffers) F(GenTextures) F(GenVertexArrays) F(GetError) \
    F(GetIntegerv) F(GetProgramInfoLog) F(GetProgramiv) F(GetShaderInfoLog) F(GetShaderiv) F(GetString) F(GetStringi) F(GetUniformLocation)  \
    F(LinkProgram) F(PixelStorei) F(PolygonMode) F(ReadPixels) F(RenderbufferStorage) F(Scissor) F(ShaderSource) F(StencilFunc) F(StencilOp) \
    F(TexImage2D) F(TexParameteri) F(TexSubImage2D) F(Uniform1f) F(Uniform1i) F(Uniform2f) F(Uniform4f) F(UniformMatrix4fv) F(UseProgram)    \
    F(VertexAttribPointer) F(Viewport)
// clang-format on

// The driver may lack these functions.
#define VEK_GL_OPTIONAL_FUNCTIONS(F) F(GetQueryObjectui64v) F(GetQueryObjectuiv) F(PopDebugGroup) F(PushDebugGroup) F(FenceSync) F(ClientWaitSync) F(DeleteSync)

// Holds a function pointer for each name in the two lists. Adding a name to a list is enough: the
// member appears here and Gl_Load looks it up. Members from the optional list can be null even
// after a successful load, so test them before a call, as GpuTimer_Create does.
struct GlApi {
// The pointer's type comes from the prototype in SDL's header, which is why GL_GLEXT_PROTOTYPES is
// defined before the include. `decltype` doesn't evaluate its operand, so this needs no linking to
// the function itself.
#define VEK_GL_MEMBER(name) decltype(&::gl##name) name;
    VEK_GL_FUNCTIONS(VEK_GL_MEMBER)
    VEK_GL_OPTIONAL_FUNCTIONS(VEK_GL_MEMBER)
#undef VEK_GL_MEMBER
};
// All pointers are null until Gl_Load has run.
extern GlApi gl;

// Needs a current context. After a result of 0 some pointers may be set and others null, so don't
// draw with the table.
int Gl_Load();  // returns the context's version, for example 32 for OpenGL 3.2; 0: a required function is missing
// Call it after Gl_Load, because it uses the table itself. `name` is the full name with its "GL_"
// prefix, in exact case.
bool Gl_HasExtension(const char* name);
