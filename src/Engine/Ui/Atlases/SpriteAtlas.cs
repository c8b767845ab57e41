namespace Vantrel.Engine;

/// <summary>Many small pictures of the interface in one. Markup names each as "tag/name".</summary>
[StoredName("SpriteAtlas")]
public sealed class SpriteAtlas : RecordAsset
{
    public string tag = "";
    public Texture? picture;
    public List<AtlasRegion> sprites = [];

    private readonly Dictionary<string, UiSprite?> _cut = [];

    /// <summary>Null if it has none of that name, or no pixels.</summary>
    public UiSprite? GetSprite(string name)
    {
        if (!_cut.TryGetValue(name, out UiSprite? sprite))
            _cut[name] = sprite = sprites.Find(region => region.name == name) is { } place ? UiSprite.Of(picture)?.Cut(place.x, place.y, place.width, place.height) : null;
        return sprite;
    }
}

/// <summary>Where a picture lies in its atlas, in pixels from the top left.</summary>
public sealed class AtlasRegion
{
    public string name = "";
    public int x, y, width, height;
}
