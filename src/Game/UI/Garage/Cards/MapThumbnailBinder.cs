/*
 * Supplies the generic thumbnail queue with the cache key and the sprite load for maps, both taken
 * from MapDataManager.
 */
namespace Vantrel.Core;

/// <summary>Thumbnails of maps in a list.</summary>
public sealed class MapThumbnailBinder(int maxConcurrentLoads) : ThumbnailBinder<MapData>(maxConcurrentLoads)
{
    protected override string KeyOf(MapData data) => MapDataManager.PictureKeyOf(data);

    protected override Task<CacheLease<UiSprite>?> LoadHandleAsync(MapData data) => MapDataManager.Instance.AsyncLoadMapSprite(data);
}
