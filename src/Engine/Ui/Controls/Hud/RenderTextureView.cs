using Avalonia;
using Avalonia.Media;
using Vantrel.Engine.Gl;

namespace Vantrel.Engine;

/// <summary>
/// Shows what a camera draws into a texture: the module picture, the replay camera, previews. Whoever lets the camera draw
/// calls <see cref="Refresh"/>; see <see cref="Camera.Drawn"/>.
/// </summary>
public sealed class RenderTextureView : PaintedElement
{
    /// <summary>The last picture that came back from the graphics card, for interfaces that are painted in memory.</summary>
    private UiSprite? _copy;
    private bool _isFetching;

    /// <summary>The texture changed while its picture was on the way.</summary>
    private bool _isOutdated;

    /// <summary>Of the format <see cref="PixelFormat.Rgba8"/>. Its colours count as multiplied with their alpha.</summary>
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

    /// <summary>Shows the picture that the texture has now.</summary>
    public void Refresh()
    {
        if (Source is null || UiHost.Of(this) is not { IsPaintedInMemory: true })
        {
            InvalidateVisual();
            return;
        }

        // One at a time: a card that is slow to answer would be asked more and more.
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
            // Pixels of the graphics card begin at the bottom.
            using (context.PushTransform(Matrix.CreateScale(1, -1) * Matrix.CreateTranslation(0, area.Height)))
                _copy.Draw(context, area, Colors.White);
        }
    }
}
