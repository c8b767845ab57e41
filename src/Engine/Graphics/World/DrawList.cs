using System.Runtime.InteropServices;

namespace Vantrel.Engine;

/// <summary>A draw call as the graphics card reads it from memory.</summary>
[StructLayout(LayoutKind.Sequential)]
internal struct DrawCommand
{
    public int Indices;
    public int Instances;
    public int FirstIndex;
    public int FirstVertex;

    /// <summary>Where the numbers of its instances begin in the list of visible ones.</summary>
    public int FirstVisible;
}

/// <summary>Commands that go out in one call.</summary>
internal readonly record struct DrawRun(PassBinding Binding, GeometryPage Page, int Queue, bool IsMirrored, int FirstCommand, int Commands);

/// <summary>What one view sees, sorted and ready to be drawn. Kept and filled anew each frame.</summary>
public sealed class DrawList
{
    internal List<DrawRun> Runs { get; } = [];

    /// <summary>Grows as needed; <see cref="CommandCount"/> of them count. The card reads a copy.</summary>
    internal DrawCommand[] Commands { get; set; } = new DrawCommand[64];
    internal BufferRange SentCommands { get; set; }
    internal BufferRange Visible { get; set; }
    internal BufferRange Records { get; set; }

    public int CommandCount { get; internal set; }
    public int InstanceCount { get; internal set; }
    public long TriangleCount { get; internal set; }

    /// <summary>Copies of the picture so far that some of it looks at: water, soft smoke.</summary>
    public PassInputs Reads { get; internal set; }

    /// <summary>Whether the shader of anything in it has another pass with this tag.</summary>
    internal bool HasAny(PassTag tag)
    {
        foreach (DrawRun run in Runs)
        {
            if (run.Binding.Program.Shader.PassFor(tag) >= 0)
                return true;
        }

        return false;
    }

    internal void Clear()
    {
        Reads = PassInputs.None;
        Runs.Clear();
        CommandCount = 0;
        InstanceCount = 0;
        TriangleCount = 0;
    }
}

/// <summary>What to look for in the world, and from where.</summary>
public readonly record struct CullQuery
{
    /// <summary>From places relative to <see cref="Position"/> to the picture.</summary>
    public required Matrix4x4 Matrix { get; init; }
    public required Vector3 Position { get; init; }
    public required LayerMask Layers { get; init; }
    public required PassTag Tag { get; init; }

    /// <summary>The one who looks: sizes are judged from there, for shadows too.</summary>
    public required Vector3 Eye { get; init; }

    /// <summary>See <see cref="CameraView.Magnification"/>; larger asks for more detail.</summary>
    public required float Magnification { get; init; }
    public bool IsOrthographic { get; init; }

    /// <summary>What is lower than this share of the picture is left out.</summary>
    public float MinScreenHeight { get; init; }

    /// <summary>Further away nothing is drawn.</summary>
    public float Far { get; init; }

    /// <summary>The same for single layers; 0 where it is the same.</summary>
    public float[]? LayerFars { get; init; }
    public bool ForShadows { get; init; }

    /// <summary>Only what has moved since it came, or only what has not; null for both.</summary>
    internal bool? IsDynamic { get; init; }

    /// <summary>Only what stands on these nodes; null for everything.</summary>
    public HashSet<Transform>? Only { get; init; }

    /// <summary>Draws solid things whose shader has no pass with this tag; null leaves them out.</summary>
    public Material? ReplacementMaterial { get; init; }
}
