/*
 * Gives a window two OpenGL 4.5 core contexts that share their objects: the game's on the window
 * itself, and the interface's on a hidden window. Prepare comes first, then the window is created,
 * then Create makes both contexts and leaves the game's current. Work in the interface's context
 * runs between MakeUiContextCurrent and RestoreContext, which must be paired on one thread,
 * because a lock is held from one to the other and guards the remembered context and the depth.
 */
using System.Runtime.InteropServices;
using SDL;
using static SDL.SDL3;

namespace Vantrel.Engine;

/// <summary>The two OpenGL contexts of a window.</summary>
internal sealed unsafe class SdlGl : IDisplayGl, IDisposable
{
    private const int VersionName = 0x1F02;
    private const int RendererName = 0x1F01;

    private readonly SDL_Window* _window;
    /// <summary>
    /// The same thread may enter again, so calls can nest, while another thread waits until the
    /// outermost RestoreContext.
    /// </summary>
    private readonly Lock _painterGate = new();
    private SDL_GLContextState* _game;
    private SDL_GLContextState* _painter;

    // A drawable can be current on one thread only, so the interface's context needs a hidden window of its own.
    private SDL_Window* _painterWindow;
    /// <summary>
    /// What was current on the thread at the outermost entry; nested entries leave it alone.
    /// </summary>
    private SDL_Window* _windowBefore;
    private SDL_GLContextState* _contextBefore;
    private int _painterDepth;

    /// <summary>
    /// The game's context must be current here, because the names are read from the current one.
    /// Creating it has just made it so.
    /// </summary>
    private SdlGl(SDL_Window* window, SDL_GLContextState* game)
    {
        _window = window;
        _game = game;
        Version = Name(VersionName);
        Renderer = Name(RendererName);
    }

    /// <summary>
    /// Asks for the system's architecture, not the process's, so an x64 build emulated on Arm still
    /// gets the advice for Arm.
    /// </summary>
    private static string Advice =>
        !OperatingSystem.IsWindows() ? "A newer graphics driver may help. If it has just been updated, restart the computer."
        : RuntimeInformation.OSArchitecture == Architecture.Arm64
            ? "Microsoft's free \"OpenCL, OpenGL, and Vulkan Compatibility Pack\" brings it: you find it in the Microsoft Store."
        : "A newer graphics driver may help. Intel's HD 4200 to 6000 have it only on Linux.";

    public string Version { get; }
    public string Renderer { get; }

    /// <summary>Must be called before the window is created, because it decides the window's pixel format.</summary>
    public static void Prepare(bool debug)
    {
        SDL_GLContextFlag flags = SDL_GLContextFlag.SDL_GL_CONTEXT_FORWARD_COMPATIBLE_FLAG;
        if (debug)
            flags |= SDL_GLContextFlag.SDL_GL_CONTEXT_DEBUG_FLAG;

        SDL_GL_SetAttribute(SDL_GLAttr.SDL_GL_CONTEXT_MAJOR_VERSION, 4);
        SDL_GL_SetAttribute(SDL_GLAttr.SDL_GL_CONTEXT_MINOR_VERSION, 5);
        SDL_GL_SetAttribute(SDL_GLAttr.SDL_GL_CONTEXT_PROFILE_MASK, (int)SDL_GLProfile.SDL_GL_CONTEXT_PROFILE_CORE);
        SDL_GL_SetAttribute(SDL_GLAttr.SDL_GL_CONTEXT_FLAGS, (int)flags);
        SDL_GL_SetAttribute(SDL_GLAttr.SDL_GL_DOUBLEBUFFER, 1);
        // With zero asked for, nothing may count on depth or stencil in the window itself.
        SDL_GL_SetAttribute(SDL_GLAttr.SDL_GL_DEPTH_SIZE, 0);
        SDL_GL_SetAttribute(SDL_GLAttr.SDL_GL_STENCIL_SIZE, 0);
    }

    /// <summary>Creates both contexts. Throws with a text for the player if the graphics driver refuses one.</summary>
    public static SdlGl Create(SDL_Window* window)
    {
        SDL_GLContextState* game = SDL_GL_CreateContext(window);
        if (game == null)
            throw Missing(DescribeWhatThereIs(window));

        var gl = new SdlGl(window, game);
        // Sharing is with whatever context is current when the next one is created, so the game's
        // must still be current at that point.
        SDL_GL_SetAttribute(SDL_GLAttr.SDL_GL_SHARE_WITH_CURRENT_CONTEXT, 1);
        gl._painterWindow = SDL_CreateWindow("", 16, 16, SDL_WindowFlags.SDL_WINDOW_OPENGL | SDL_WindowFlags.SDL_WINDOW_HIDDEN);
        gl._painter = gl._painterWindow == null ? null : SDL_GL_CreateContext(gl._painterWindow);
        if (gl._painter == null)
        {
            // Read before Dispose, whose own SDL calls could replace the message.
            string reason = SDL_GetError() ?? "";
            gl.Dispose();
            throw new DisplayException($"The graphics driver gives no second OpenGL context: {reason}");
        }

        // Creating the second context made that one current.
        gl.MakeCurrent();
        return gl;
    }

    /// <summary>Makes the exception for a missing OpenGL version, with advice for the player.</summary>
    /// <param name="whatThereIs">A sentence about the problem on this computer.</param>
    public static DisplayException Missing(string whatThereIs) => new($"This game needs OpenGL 4.5.\n{whatThereIs}\n{Advice}");

    public nint FindFunction(string name) =>
        name.StartsWith("gl", StringComparison.Ordinal) ? SDL_GL_GetProcAddress(name) : 0;

    public void MakeCurrent() => Bind(_window, _game);

    public void MakeUiContextCurrent()
    {
        _painterGate.Enter();
        // Outer call: depth 0 to 1, saves and binds. Nested call: 1 to 2, only counts.
        // RestoreContext then goes 2 to 1 without switching, and 1 to 0 switches back.
        if (_painterDepth++ > 0)
            return;

        _windowBefore = SDL_GL_GetCurrentWindow();
        _contextBefore = SDL_GL_GetCurrentContext();
        try
        {
            Bind(_painterWindow, _painter);
        }
        catch
        {
            // A caller that gets the exception must not call RestoreContext, as the count and the
            // lock are already undone.
            _painterDepth--;
            _painterGate.Exit();
            throw;
        }
    }

    public void RestoreContext()
    {
        try
        {
            // Contexts are switched as seldom as possible, because drivers sometimes refuse that.
            if (--_painterDepth == 0 && _contextBefore != null)
                Bind(_windowBefore, _contextBefore);
        }
        finally
        {
            _painterGate.Exit();
        }
    }

    /// <summary>
    /// If no context was current before, RestoreContext leaves the interface's on the thread; this
    /// detaches it, so that another thread can bind it.
    /// </summary>
    public void ReleaseUiContext() => SDL_GL_MakeCurrent(null, null);

    /// <summary>
    /// Leaves the game's window to its owner. Cleared fields make a second call do nothing, and the
    /// null checks let Create call this when half finished.
    /// </summary>
    public void Dispose()
    {
        if (_painter != null)
            SDL_GL_DestroyContext(_painter);
        if (_painterWindow != null)
            SDL_DestroyWindow(_painterWindow);
        if (_game != null)
            SDL_GL_DestroyContext(_game);

        _painter = _game = null;
        _painterWindow = null;
    }

    private static void Bind(SDL_Window* window, SDL_GLContextState* context)
    {
        if (!SDL_GL_MakeCurrent(window, context))
            throw new InvalidOperationException($"OpenGL context: {SDL_GetError()}");
    }

    /// <summary>Creates a context of any version, only to read which one it is.</summary>
    private static string DescribeWhatThereIs(SDL_Window* window)
    {
        string reason = SDL_GetError() ?? "";
        // These settings outlast the method, so Prepare must run again before another attempt at
        // 4.5.
        SDL_GL_SetAttribute(SDL_GLAttr.SDL_GL_CONTEXT_FLAGS, 0);
        SDL_GL_SetAttribute(SDL_GLAttr.SDL_GL_CONTEXT_PROFILE_MASK, 0);
        SDL_GL_SetAttribute(SDL_GLAttr.SDL_GL_CONTEXT_MAJOR_VERSION, 2);
        SDL_GL_SetAttribute(SDL_GLAttr.SDL_GL_CONTEXT_MINOR_VERSION, 1);
        SDL_GLContextState* any = SDL_GL_CreateContext(window);
        if (any == null)
            return $"This computer has none ({reason}).";

        string text = $"This computer has version {Name(VersionName)} ({Name(RendererName)}).";
        SDL_GL_DestroyContext(any);
        return text;
    }

    private static string Name(int which)
    {
        var getString = (delegate* unmanaged<int, byte*>)SDL_GL_GetProcAddress("glGetString");
        // A missing function and a null answer both give "unknown", so the result is never null.
        return getString == null ? "unknown" : Marshal.PtrToStringUTF8((nint)getString(which)) ?? "unknown";
    }
}
