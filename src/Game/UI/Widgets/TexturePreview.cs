using System.Runtime.CompilerServices;
using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>Shows a small picture of any texture in its own proportions, also of one that is packed for the graphics card or still has to be loaded.</summary>
public sealed class TexturePreview : Viewbox
{
    private const int LongestSide = 128;

    private static readonly ConditionalWeakTable<Texture, Task<UiSprite?>> Known = [];

    private readonly Icon _icon = new();

    /// <summary>Counts the pictures asked for, so that a late one does not cover a newer one.</summary>
    private int _request;

    public TexturePreview() => Child = _icon;

    public void Show(Texture? picture) => Show(Task.FromResult(picture));

    public void Show(Task<Texture?> loading) => ShowAsync(loading, ++_request).Forget("A small picture");

    private static async Task<UiSprite?> ShrinkAsync(Texture picture)
    {
        float scale = MathF.Min(1, (float)LongestSide / Math.Max(picture.Width, picture.Height));
        var size = new Int2(Math.Max(1, (int)(picture.Width * scale)), Math.Max(1, (int)(picture.Height * scale)));
        if (UiSprite.From(picture, size) is { } sprite)
            return sprite;

        using Texture? plain = await TextureUtil.GetTexture2DFromRT(picture, size);
        return plain is null ? null : UiSprite.From(plain, size);
    }

    private async Task ShowAsync(Task<Texture?> loading, int request)
    {
        _icon.Sprite = null;
        if (await loading is not { IsGone: false } picture || await Known.GetValue(picture, ShrinkAsync) is not { } sprite || request != _request)
            return;

        (_icon.Sprite, _icon.Width, _icon.Height) = (sprite, sprite.Width, sprite.Height);
    }
}
