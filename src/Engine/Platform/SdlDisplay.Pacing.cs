using static SDL.SDL3;

namespace Vantrel.Engine;

public sealed unsafe partial class SdlDisplay
{
    private const int BackgroundFrames = 10;

    private bool _isMinimized;
    private bool _waitsForScreen;
    private ulong _nextFrame;

    public bool FullSpeedInBackground { get; set; }

    public FramePacing Pacing
    {
        get;
        set
        {
            field = value;
            _waitsForScreen = SDL_GL_SetSwapInterval(value.VSync ? 1 : 0) && value.VSync;
        }
    }

    public void Present()
    {
        SDL_GL_SwapWindow(_window);

        bool isResting = (!Focused || _isMinimized) && !FullSpeedInBackground;
        int most = isResting ? BackgroundFrames : Pacing.MaxFps;

        // Some drivers do not support VSync, and none does for a window that is not visible. The clock then limits the frame rate
        // to the refresh rate.
        if (_isMinimized || most == 0 && Pacing.VSync && !_waitsForScreen)
            most = Math.Min(most > 0 ? most : int.MaxValue, (int)MathF.Round(RefreshRate));
        if (most > 0)
            WaitForNextFrame(1_000_000_000UL / (ulong)most);
    }

    /// <summary>
    /// Waits for fixed points in time, so that one late frame does not delay all others. After a long delay, new points are chosen.
    /// </summary>
    private void WaitForNextFrame(ulong frameTime)
    {
        ulong now = SDL_GetTicksNS();
        _nextFrame += frameTime;
        if (_nextFrame + frameTime < now)
            _nextFrame = now;
        if (_nextFrame > now)
            SDL_DelayPrecise(_nextFrame - now);
    }
}
