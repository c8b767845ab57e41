namespace Vantrel.Engine;

/// <summary>The loaded sprite atlases, and the images that use them.</summary>
public sealed class SpriteAtlases : SceneService
{
    private readonly Dictionary<string, SpriteAtlas> _byTag = new(StringComparer.OrdinalIgnoreCase);
    private readonly List<AtlasImage> _images = [];

    /// <summary>
    /// Raised when an image needs an atlas that is not loaded, with its tag. A handler that can load it passes it to the
    /// callback.
    /// </summary>
    public event Action<string, Action<SpriteAtlas>>? AtlasRequested;

    public void Add(SpriteAtlas atlas) => _byTag[atlas.tag] = atlas;

    public void Remove(SpriteAtlas atlas)
    {
        if (_byTag.GetValueOrDefault(atlas.tag) == atlas)
            _byTag.Remove(atlas.tag);
    }

    /// <summary>Updates the images that use an atlas.</summary>
    /// <returns>Number of these images.</returns>
    public int Refresh(SpriteAtlas atlas)
    {
        List<AtlasImage> users = _images.FindAll(image => image.AtlasTag.Equals(atlas.tag, StringComparison.OrdinalIgnoreCase));
        users.ForEach(image => image.Show(atlas));
        return users.Count;
    }

    internal void Attach(AtlasImage image)
    {
        _images.Add(image);
        image.Show(_byTag.GetValueOrDefault(image.AtlasTag));
        if (image.AtlasTag.Length > 0 && !_byTag.ContainsKey(image.AtlasTag))
            AtlasRequested?.Invoke(image.AtlasTag, Add);
    }

    internal void Detach(AtlasImage image) => _images.Remove(image);
}
