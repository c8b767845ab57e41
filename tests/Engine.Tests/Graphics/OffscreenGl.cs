/*
 * Lends a hidden SDL window with an OpenGL 4.5 debug context to one test at a time. Take enters
 * the lock, opens the context on first use and builds a new GlDevice on it; Dispose undoes this
 * and then fails the test if the driver complained. The window and context are static and stay
 * open between tests, while the device and the list of complaints belong to a single use.
 */
using SDL;
using Vantrel.Engine;
using Vantrel.Engine.Gl;
using Xunit;
using static SDL.SDL3;

namespace Vantrel.Tests;

/// <summary>
/// A real OpenGL context without a visible window or a display server, for tests that check rendered images. Only one test uses it at a time. Without
/// OpenGL these tests are skipped, but never in CI.
/// </summary>
public sealed unsafe class OffscreenGl : IDisposable
{
    /// <summary>
    /// A Lock belongs to the thread that entered it, so Dispose has to run on the thread that
    /// called Take.
    /// </summary>
    private static readonly Lock Gate = new();
    private static SDL_Window* _window;
    private static SDL_GLContextState* _context;
    /// <summary>
    /// Why opening failed, or null. Once set, it keeps later calls from trying again.
    /// </summary>
    private static string? _missing;

    private readonly List<string> _complaints = [];

    private OffscreenGl(bool hasSamples, bool losesShapes)
    {
        // Listens before the device exists, so messages from its construction count too.
        EngineLog.Written += Listen;
        SDL_GL_MakeCurrent(_window, _context);
        Device = new GlDevice(losesShapes ? FindFaulty : Find, debug: true, alwaysSamples: hasSamples) { EnableHotReload = false };
    }

    public GlDevice Device { get; }

    /// <param name="losesShapes">Whether to imitate a driver whose multi-draw loses shapes.</param>
    public static OffscreenGl Take(bool hasSamples = false, bool losesShapes = false)
    {
        Gate.Enter();
        if (_context == null && _missing is null)
            _missing = Open();
        if (_missing is null)
            return new OffscreenGl(hasSamples, losesShapes);

        // Released before the assertions below, because they throw and no instance exists whose
        // Dispose could do it.
        Gate.Exit();
        if (Environment.GetEnvironmentVariable("CI") is { Length: > 0 })
            Assert.Fail(_missing);
        Assert.Skip(_missing);
        throw new InvalidOperationException("unreachable");
    }

    public void Dispose()
    {
        // The device goes first, while its context is current and its messages are still heard.
        // The context must be let go before the lock, or the next thread could not make it
        // current. The assertion comes last because it may throw.
        Device.Dispose();
        EngineLog.Written -= Listen;
        SDL_GL_MakeCurrent(_window, null);
        Gate.Exit();
        Assert.Empty(_complaints);
    }

    /// <summary>Collects the driver's messages: the test fails if there are any.</summary>
    private void Listen(EngineLogEntry entry)
    {
        if (entry.Message.StartsWith("OpenGL", StringComparison.Ordinal))
            _complaints.Add(entry.Message);
    }

    private static string? Open()
    {
        // The hint must precede the initialisation, and the attributes below the creation of the
        // window, or they have no effect on it.
        SDL_SetHint(SDL_HINT_VIDEO_DRIVER, "offscreen");
        if (!SDL_InitSubSystem(SDL_InitFlags.SDL_INIT_VIDEO))
            return $"No offscreen video: {SDL_GetError()}";

        SDL_GL_SetAttribute(SDL_GLAttr.SDL_GL_CONTEXT_MAJOR_VERSION, 4);
        SDL_GL_SetAttribute(SDL_GLAttr.SDL_GL_CONTEXT_MINOR_VERSION, 5);
        SDL_GL_SetAttribute(SDL_GLAttr.SDL_GL_CONTEXT_PROFILE_MASK, (int)SDL_GLProfile.SDL_GL_CONTEXT_PROFILE_CORE);
        SDL_GL_SetAttribute(SDL_GLAttr.SDL_GL_CONTEXT_FLAGS, (int)SDL_GLContextFlag.SDL_GL_CONTEXT_DEBUG_FLAG);
        _window = SDL_CreateWindow("test", 64, 64, SDL_WindowFlags.SDL_WINDOW_OPENGL | SDL_WindowFlags.SDL_WINDOW_HIDDEN);
        _context = _window == null ? null : SDL_GL_CreateContext(_window);
        return _context == null ? $"No OpenGL 4.5: {SDL_GetError()}" : null;
    }

    private static nint FindFaulty(string name) => name == "glMultiDrawElementsIndirect"
        ? (nint)(delegate* unmanaged<uint, uint, void*, int, int, void>)&DrawFirst
        : Find(name);

    /// <summary>
    /// Callable from native code, with the same signature as the real function. It passes a count
    /// of 1 on, so of five commands the first is drawn and four are lost.
    /// </summary>
    [System.Runtime.InteropServices.UnmanagedCallersOnly]
    private static void DrawFirst(uint mode, uint type, void* commands, int count, int stride) =>
        ((delegate* unmanaged<uint, uint, void*, int, int, void>)Find("glMultiDrawElementsIndirect"))(mode, type, commands, 1, stride);

    private static nint Find(string name) => name.StartsWith("gl", StringComparison.Ordinal) ? SDL_GL_GetProcAddress(name) : 0;
}
