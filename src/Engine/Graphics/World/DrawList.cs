using System.Runtime.InteropServices;

namespace Vantrel.Engine;

/// <summary>Arguments of an indirect draw call, as the GPU reads them.</summary>
[StructLayout(LayoutKind.Sequential)]
internal struct DrawCommand
{
    public int Indices;
    public int Instances;
    public int FirstIndex;
    public int FirstVertex;

    /// <summary>Index of the command's first instance in the list of visible instances.</summary>
    public int FirstVisible;
}

/// <summary>Commands that can be drawn with one call.</summary>
internal readonly record struct DrawRun(PassBinding Binding, GeometryPage Page, int Queue, bool IsMirrored, int FirstCommand, int Commands);

/// <summary>The visible items of one view, sorted and ready to be drawn. Reused in later frames.</summary>
public sealed class DrawList
{
    internal List<DrawRun> Runs { get; } = [];

    /// <summary>Grows as needed; only the first <see cref="CommandCount"/> are in use. The GPU reads a copy.</summary>
    internal DrawCommand[] Commands { get; set; } = new DrawCommand[64];
    internal BufferRange SentCommands { get; set; }
    internal BufferRange Visible { get; set; }
    internal BufferRange Records { get; set; }

    public int CommandCount { get; internal set; }
    public int InstanceCount { get; internal set; }
    public long TriangleCount { get; internal set; }

    /// <summary>Copies of the unfinished frame that a shader in the list reads, as for water and soft smoke.</summary>
    public PassInputs Reads { get; internal set; }

    /// <summary>Whether any shader in the list has another pass with this tag.</summary>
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

/// <summary>What a view looks for in the world, and from where.</summary>
public readonly record struct CullQuery
{
    /// <summary>View-projection matrix for positions relative to <see cref="Position"/>.</summary>
    public required Matrix4x4 Matrix { get; init; }
    public required Vector3 Position { get; init; }
    public required LayerMask Layers { get; init; }
    public required PassTag Tag { get; init; }

    /// <summary>The position from which sizes are judged.</summary>
    public required Vector3 Eye { get; init; }

    /// <summary>See <see cref="CameraView.Magnification"/>; a larger value asks for more detail.</summary>
    public required float Magnification { get; init; }
    public bool IsOrthographic { get; init; }

    /// <summary>At an LOD bias of 1, items below this fraction of the image's height are left out.</summary>
    public float MinScreenHeight { get; init; }

    /// <summary>Greatest distance at which items are drawn.</summary>
    public float Far { get; init; }

    /// <summary>Distance in metres from which each layer's items are culled; 0 for <see cref="Far"/>.</summary>
    public float[]? LayerFars { get; init; }
    public bool ForShadows { get; init; }

    /// <summary>Restricts the view: true to dynamic items, false to static ones. Null shows both.</summary>
    internal bool? IsDynamic { get; init; }

    /// <summary>Restricts the view to items on these nodes; null for everything.</summary>
    public HashSet<Transform>? Only { get; init; }

    /// <summary>Draws opaque items whose shader has no pass with this tag; null leaves them out.</summary>
    public Material? ReplacementMaterial { get; init; }
}
