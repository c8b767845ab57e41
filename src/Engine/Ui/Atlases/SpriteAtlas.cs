namespace Vantrel.Engine;

/// <summary>Texture atlas with small images of the interface. Markup names each as "tag/name".</summary>
[StoredName("SpriteAtlas")]
public sealed class SpriteAtlas : RecordAsset
{
    public string tag = "";
    public Texture? picture;
    public List<AtlasRegion> sprites = [];

    private readonly Dictionary<string, UiSprite?> _cut = [];

    /// <summary>Null if there is no sprite of this name, or its pixels cannot be read.</summary>
    public UiSprite? GetSprite(string name)
    {
        if (!_cut.TryGetValue(name, out UiSprite? sprite))
            _cut[name] = sprite = sprites.Find(region => region.name == name) is { } place ? UiSprite.Of(picture)?.Cut(place.x, place.y, place.width, place.height) : null;
        return sprite;
    }
}

/// <summary>Rectangle of a sprite in its atlas, in pixels from the top left.</summary>
public sealed class AtlasRegion
{
    public string name = "";
    public int x, y, width, height;
}
