using Avalonia;
using Avalonia.Media;
using Vantrel.Engine.Gl;

namespace Vantrel.Engine;

/// <summary>
/// Shows a texture that the game draws into: the module schematic, the picture of the replay camera. Call <see cref="Refresh"/>
/// after each change; for a camera, see <see cref="Camera.Drawn"/>.
/// </summary>
public sealed class RenderTextureView : PaintedElement
{
    /// <summary>The last frame read back from the GPU, for interfaces that are painted in memory.</summary>
    private UiSprite? _copy;
    private bool _isFetching;

    /// <summary>Whether the texture changed while it was being read back.</summary>
    private bool _isOutdated;

    /// <summary>Must have the format <see cref="PixelFormat.Rgba8"/>, with premultiplied alpha.</summary>
    public Texture? Source
    {
        get;
        set
        {
            if (field == value)
                return;

            field = value;
            _copy = null;
            Refresh();
        }
    }

    /// <summary>Shows the current content of the texture.</summary>
    public void Refresh()
    {
        if (Source is null || UiHost.Of(this) is not { IsPaintedInMemory: true })
        {
            InvalidateVisual();
            return;
        }

        // Read back only one image at a time, or requests to a slow GPU would pile up.
        _isOutdated = _isFetching;
        if (_isFetching)
            return;

        _isFetching = true;
        Texture source = Source;
        SceneHost.Current.Service<RenderPipeline>().Device.Read(source, new RectInt(0, 0, source.Width, source.Height), pixels =>
        {
            _isFetching = false;
            if (source == Source && pixels is not null)
            {
                _copy = UiSprite.FromPixels(pixels);
                InvalidateVisual();
            }

            if (_isOutdated && Source.Exists())
                Refresh();
        });
    }

    protected override void Paint(DrawingContext context)
    {
        if (!Source.Exists())
            return;

        var area = new Rect(Bounds.Size);
        if (UiHost.Of(this) is not { IsPaintedInMemory: true })
        {
            if (UiGlDrawing.Of(Source, area) is { } drawing)
                context.Custom(drawing);
        }
        else if (_copy is not null)
        {
            // Flip the image, since pixels from the GPU begin with the bottom row.
            using (context.PushTransform(Matrix.CreateScale(1, -1) * Matrix.CreateTranslation(0, area.Height)))
                _copy.Draw(context, area, Colors.White);
        }
    }
}
