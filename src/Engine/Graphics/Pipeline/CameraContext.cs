namespace Vantrel.Engine;

/// <summary>What passes know of the camera that is being drawn. It holds until the camera is done.</summary>
public sealed class CameraContext
{
    internal CameraContext(RenderPipeline pipeline) => Pipeline = pipeline;

    public RenderPipeline Pipeline { get; }
    public Camera Camera { get; private set; } = null!;
    public CameraView View { get; private set; }

    /// <summary>The picture in linear colours, with its depth buffer, until it is brought to the screen.</summary>
    public RenderTexture Color { get; private set; } = null!;

    /// <summary>The part of the target that the picture fills, in pixels.</summary>
    public RectInt TargetArea
    {
        get
        {
            Int2 whole = Camera.Target?.Size ?? Pipeline.ScreenSize;
            return new RectInt((int)(whole.X * Camera.Viewport.X), (int)(whole.Y * Camera.Viewport.Y), View.Size.X, View.Size.Y);
        }
    }

    /// <summary>Everything that the camera sees.</summary>
    public DrawList Scene { get; } = new();

    /// <summary>For <see cref="CommandList.SetView"/>: the camera's own view.</summary>
    public BufferRange ViewBlock { get; private set; }

    internal ViewBlock Block;

    internal void Begin(Camera camera, in CameraView view, RenderTexture color)
    {
        Camera = camera;
        View = view;
        Color = color;
    }

    /// <summary>Puts the view's numbers, complete by now, where shaders find them.</summary>
    internal void SendBlock()
    {
        Pipeline.Device.Allocate<ViewBlock>(1, out BufferRange range)[0] = Block;
        ViewBlock = range;
    }

    /// <summary>Finds other things than the scene, as seen by this camera.</summary>
    public void Look(LayerMask layers, PassTag tag, DrawList list) => Pipeline.World.Look(QueryFor(layers, tag), list);

    internal ViewQuery QueryFor(LayerMask layers, PassTag tag) => new()
    {
        Matrix = View.Matrix,
        Position = View.Position,
        Layers = layers,
        Tag = tag,
        Eye = View.Position,
        Magnification = View.Magnification,
        IsOrthographic = View.IsOrthographic,
        SmallestHeight = RenderPipeline.SmallestHeight,
        Far = Camera.Far
    };
}
