using Avalonia.Rendering;

namespace Vantrel.Engine;

/// <summary>Lets the toolkit paint only when the frame asks for it.</summary>
internal sealed class FrameTimer : IRenderTimer
{
    /// <summary>Callback with which the toolkit paints. Null while nothing has changed since the last frame.</summary>
    public Action<TimeSpan>? Tick { get; set; }

    /// <summary>True, because painting may happen on a separate thread.</summary>
    public bool RunsInBackground => true;
}
