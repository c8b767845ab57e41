/*
 * Draws one atlas sprite and is registered with the scene's SpriteAtlases while it is in the
 * visual tree. On registration the service calls Show with the atlas it holds for AtlasTag, or
 * null; Refresh calls Show again for an atlas. Show keeps the sprite, and Paint draws from that
 * alone.
 */
using Avalonia;
using Avalonia.Media;

namespace Vantrel.Engine;

/// <summary>Draws a sprite of a <see cref="SpriteAtlas"/>, stretched over the element. Stays blank until the atlas is loaded.</summary>
public sealed class AtlasImage : PaintedElement
{
    public static readonly StyledProperty<string> SourceProperty = AvaloniaProperty.Register<AtlasImage, string>(nameof(Source), "");
    public static readonly StyledProperty<IBrush> TintProperty = Icon.TintProperty.AddOwner<AtlasImage>();

    private SpriteAtlases? _atlases;
    private UiSprite? _sprite;

    static AtlasImage() => AffectsRender<AtlasImage>(TintProperty);

    /// <summary>Name of the sprite, as in "emblems/victory".</summary>
    public string Source
    {
        get => GetValue(SourceProperty);
        set => SetValue(SourceProperty, value);
    }

    public IBrush Tint
    {
        get => GetValue(TintProperty);
        set => SetValue(TintProperty, value);
    }

    /// <summary>The atlas with the sprite; null until it is loaded.</summary>
    public SpriteAtlas? Atlas { get; private set; }

    /// <summary>
    /// A Source without a slash is its own tag; an empty one gives an empty tag, for which no atlas
    /// is requested.
    /// </summary>
    internal string AtlasTag => Source.Split('/')[0];

    internal void Show(SpriteAtlas? atlas)
    {
        Atlas = atlas;
        // "emblems/victory" has its slash at 7, so the name starts at 8. Without a slash IndexOf
        // gives -1 and the whole Source is the name.
        _sprite = atlas?.GetSprite(Source[(Source.IndexOf('/') + 1)..]);
        InvalidateVisual();
    }

    protected override void OnAttachedToVisualTree(VisualTreeAttachmentEventArgs e)
    {
        base.OnAttachedToVisualTree(e);
        _atlases = SceneHost.OnThisThread?.Service<SpriteAtlases>();
        _atlases?.Attach(this);
    }

    protected override void OnDetachedFromVisualTree(VisualTreeAttachmentEventArgs e)
    {
        _atlases?.Detach(this);
        _atlases = null;
        base.OnDetachedFromVisualTree(e);
    }

    protected override void OnPropertyChanged(AvaloniaPropertyChangedEventArgs change)
    {
        base.OnPropertyChanged(change);
        if (change.Property != SourceProperty)
            return;

        // Registering again makes the service look up, or request, the atlas of the new tag.
        // Outside the visual tree there is no service, and attaching reads Source later.
        _atlases?.Detach(this);
        _atlases?.Attach(this);
    }

    /// <summary>
    /// Only a solid brush can tint; with any other the sprite is drawn with white.
    /// </summary>
    protected override void Paint(DrawingContext context) => _sprite?.Draw(context, new Rect(Bounds.Size), (Tint as ISolidColorBrush)?.Color ?? Colors.White);
}
