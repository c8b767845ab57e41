namespace Vantrel.Engine;

/// <summary>What the last picture took. Times are those of the processor, in milliseconds.</summary>
public record struct RenderStats
{
    public int Cameras;

    /// <summary>Cameras and shadow maps: each looks for what it sees.</summary>
    public int Views;

    /// <summary>Records of everything in the layers that are drawn, seen or not.</summary>
    public int Records;

    /// <summary>Things that were drawn, over all views.</summary>
    public int Instances;
    public long Triangles;

    /// <summary>Different meshes or materials, over all views.</summary>
    public int Commands;

    /// <summary>Calls to the graphics card that draw something.</summary>
    public int DrawCalls;

    /// <summary>Memory for what changes every frame.</summary>
    public int FrameBytes;
    public int UploadsWaiting;

    /// <summary>Taking over what moved.</summary>
    public double GatherTime;

    /// <summary>Finding and sorting what each view sees.</summary>
    public double CullTime;

    /// <summary>Writing down and carrying out all drawing orders.</summary>
    public double DrawTime;
}

/// <summary>What one pass took, in milliseconds: handing its orders to the driver, and drawing on the graphics card.</summary>
public readonly record struct PassTime(string Name, double Processor, double Card);

/// <summary>So many pixels a program has shaded in a pass.</summary>
public readonly record struct PixelCount(string Pass, string Program, long Pixels);
