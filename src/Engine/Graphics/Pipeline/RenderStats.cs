namespace Vantrel.Engine;

/// <summary>Statistics of the last frame. Times are CPU times in milliseconds.</summary>
public record struct RenderStats
{
    public int Cameras;

    /// <summary>How often the scene was culled: for cameras, for shadow maps, and for passes that draw other things.</summary>
    public int Views;

    /// <summary>Instance records of all layers that are drawn, visible or not.</summary>
    public int Records;

    /// <summary>Visible instances, over all views.</summary>
    public int Instances;
    public long Triangles;

    /// <summary>Draw commands, each for one mesh and material, over all views.</summary>
    public int Commands;

    /// <summary>Calls to the driver. One can draw many commands.</summary>
    public int DrawCalls;

    /// <summary>Memory for data that is written anew each frame, in bytes.</summary>
    public int FrameBytes;
    public int UploadsWaiting;

    /// <summary>Time to write the instance records.</summary>
    public double GatherTime;

    /// <summary>Time to cull and sort, over all views.</summary>
    public double CullTime;

    /// <summary>Time to record and execute all commands.</summary>
    public double DrawTime;
}

/// <summary>Duration of one pass in milliseconds: on the CPU for its commands, and on the GPU for drawing.</summary>
public readonly record struct PassTime(string Name, double Processor, double Card);

/// <summary>Number of pixels that a shader program has shaded in a pass.</summary>
public readonly record struct PixelCount(string Pass, string Program, long Pixels);
