using SDL;
using Vantrel.Engine;

namespace Vantrel.Tests;

/// <summary>
/// The game's own window and context, without a screen. Where there is no OpenGL, the tests that need it are skipped, but never in CI.
/// </summary>
internal static class OffscreenDisplay
{
    /// <summary>Makes xunit skip a test, also from code that benches share and that does not reference xunit.</summary>
    private const string Skip = "$XunitDynamicSkip$";

    public static SdlDisplay Open(Int2 size)
    {
        SDL3.SDL_SetHint(SDL3.SDL_HINT_VIDEO_DRIVER, "offscreen");
        try
        {
            return SdlDisplay.Open(new DisplayOptions("Test") { Size = size, Pacing = new FramePacing(VSync: false) });
        }
        catch (DisplayException e) when (Environment.GetEnvironmentVariable("CI") is not { Length: > 0 })
        {
            throw new InvalidOperationException(Skip + e.Message, e);
        }
    }
}
