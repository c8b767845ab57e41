using System.Runtime.CompilerServices;
using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>Thumbnail of any texture in its own proportions, even if it is compressed for the GPU or not loaded yet.</summary>
public sealed class TexturePreview : Viewbox
{
    private const int MaxSide = 128;

    private static readonly ConditionalWeakTable<Texture, Task<UiSprite?>> Known = [];
    private static readonly ConditionalWeakTable<FileInfo, FilePreview> KnownFiles = [];

    private readonly Icon _icon = new();

    /// <summary>ID of the newest request, so that a late result does not replace a newer image.</summary>
    private int _requestId;

    public TexturePreview() => Child = _icon;

    public void Show(Texture? picture) => Show(Task.FromResult(picture));

    public void Show(Task<Texture?> loading) => Show(ShrinkAsync(loading));

    /// <summary>Shows one of the player's own image files, which is loaded only at the size of the thumbnail.</summary>
    public void Show(FileInfo file) => Show(KnownFiles.GetValue(file, static file => new FilePreview(file)).LoadAsync());

    private static async Task<UiSprite?> ShrinkAsync(Task<Texture?> loading) => await loading is { IsGone: false } picture ? await Known.GetValue(picture, ShrinkAsync) : null;

    private static async Task<UiSprite?> ShrinkAsync(Texture picture)
    {
        Int2 size = RemoteImageDecoder.Fit(new Int2(picture.Width, picture.Height), MaxSide);
        if (UiSprite.From(picture, size) is { } sprite)
            return sprite;

        using Texture? plain = await TextureUtil.GetTexture2DFromRT(picture, size);
        return plain is null ? null : UiSprite.From(plain, size);
    }

    private void Show(Task<UiSprite?> loading) => ShowAsync(loading, ++_requestId).Forget("A small picture");

    private async Task ShowAsync(Task<UiSprite?> loading, int request)
    {
        _icon.Sprite = null;
        if (await loading is { } sprite && request == _requestId)
            (_icon.Sprite, _icon.Width, _icon.Height) = (sprite, sprite.Width, sprite.Height);
    }

    /// <summary>Cached thumbnail of a file, until the file changes.</summary>
    private sealed class FilePreview(FileInfo file)
    {
        private DateTime _written;
        private UiSprite? _picture;

        /// <summary>Failures are not cached: the file may still be being written.</summary>
        public async Task<UiSprite?> LoadAsync()
        {
            file.Refresh();
            DateTime written = file.LastWriteTimeUtc;
            if (_picture is null || _written != written)
                (_picture, _written) = (await TextureUtil.LoadFilePreviewAsync(file, MaxSide), written);
            return _picture;
        }
    }
}
