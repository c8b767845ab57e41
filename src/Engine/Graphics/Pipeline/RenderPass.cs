namespace Vantrel.Engine;

/// <summary>Textures made from the unfinished frame, for passes and shaders that read them.</summary>
[Flags]
public enum PassInputs { None = 0, SceneDepth = 1, SceneColor = 2, Normals = 4, Motion = 8 }

/// <summary>One step in drawing a camera's frame.</summary>
public abstract class RenderPass
{
    /// <summary>When the pass runs; see <see cref="PassOrder"/>. Passes with equal numbers run as they were enqueued.</summary>
    public abstract int Order { get; }
    public virtual string Name => GetType().Name;

    /// <summary>
    /// Textures that this pass reads: "_SceneDepth", "_SceneColor", "_SceneNormals", "_SceneMotion". They are made only on request.
    /// </summary>
    public virtual PassInputs Inputs => PassInputs.None;

    /// <summary>Records the pass's commands. They are dropped if this method throws.</summary>
    public abstract void Record(CommandList commands, CameraContext camera);
}

/// <summary>When the stages of a frame run. Features choose their numbers relative to these.</summary>
public static class PassOrder
{
    public const int Shadows = 50;
    public const int BeforeScene = 150;
    public const int Opaque = 250;
    public const int DepthCopy = 310;
    public const int Decals = 320;
    public const int Sky = 350;
    public const int AfterSky = 400;
    public const int ColorCopy = 410;
    public const int Transparent = 450;
    public const int AfterTransparent = 500;
    public const int BeforePost = 550;
    public const int Post = 600;
    public const int AfterPost = 650;
}
