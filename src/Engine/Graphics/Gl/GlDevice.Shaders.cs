using System.Diagnostics;

namespace Vantrel.Engine.Gl;

public sealed partial class GlDevice
{
    private static readonly TimeSpan EditInterval = TimeSpan.FromSeconds(0.25);

    private readonly GlPrograms _programs;
    private long _lastLook;

    /// <summary>Looks for edited shader files while the game runs. For development.</summary>
    public bool WatchesShaders { get; init; }

    internal override ShaderProgram Program(Shader shader, int pass, ulong switches) => _programs.Get(shader, pass, switches);

    internal void TakeShaderEdits()
    {
        if (!WatchesShaders || Stopwatch.GetElapsedTime(_lastLook) < EditInterval)
            return;

        _lastLook = Stopwatch.GetTimestamp();
        _programs.TakeEdits();
    }
}
