namespace Vantrel.Engine;

/// <summary>The atlases that the interface can draw from, and the images that do.</summary>
public sealed class SpriteAtlases : SceneService
{
    private readonly Dictionary<string, SpriteAtlas> _byTag = new(StringComparer.OrdinalIgnoreCase);
    private readonly List<AtlasImage> _images = [];

    /// <summary>An image needs the atlas of this tag, which is not there. Whoever can get it hands it to the callback.</summary>
    public event Action<string, Action<SpriteAtlas>>? AtlasRequested;

    public void Add(SpriteAtlas atlas) => _byTag[atlas.tag] = atlas;

    public void Remove(SpriteAtlas atlas)
    {
        if (_byTag.GetValueOrDefault(atlas.tag) == atlas)
            _byTag.Remove(atlas.tag);
    }

    /// <summary>Lets the images that draw from an atlas look for their picture again.</summary>
    /// <returns>How many there are.</returns>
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
