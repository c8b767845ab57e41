using Avalonia.Rendering;

namespace Vantrel.Engine;

/// <summary>Lets the toolkit paint when the frame asks for it.</summary>
internal sealed class FrameTimer : IRenderTimer
{
    /// <summary>Null while nothing has changed since the last picture.</summary>
    public Action<TimeSpan>? Tick { get; set; }

    /// <summary>True, because painting may happen on a thread of its own.</summary>
    public bool RunsInBackground => true;
}
