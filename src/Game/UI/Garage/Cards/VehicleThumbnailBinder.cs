/*
 * Adapts the generic thumbnail queue to vehicles, with the load GUID as cache key, and adds calls
 * that work on whole cards. BindCard writes the texts and requests the image, while ResetCard and
 * ResetCardsIn release images again.
 */
using Avalonia.Controls;
using Avalonia.LogicalTree;

namespace Vantrel.Core;

/// <summary>Thumbnails of vehicles in a list, and the cards around them.</summary>
public sealed class VehicleThumbnailBinder(int maxConcurrentLoads = VehicleThumbnailBinder.DefaultMaxConcurrentLoads)
    : ThumbnailBinder<VehicleInfo>(maxConcurrentLoads)
{
    public const int DefaultMaxConcurrentLoads = 1;
    private const string ThumbName = "thumb";

    /// <summary>Fills a card with a vehicle's thumbnail, rank and name.</summary>
    public void BindCard(Control card, VehicleInfo info, int order)
    {
        VehicleCardHelper.BindBase(card, info.GetDisplayRank(), VehicleInfoManager.Instance.GetListName(info));
        // A card without a thumbnail icon still gets its texts, as Load ignores a null element.
        Load(ThumbOf(card), info, order);
    }

    public void ResetCard(Control card) => Reset(ThumbOf(card));

    public void ResetCardsIn(Control root)
    {
        // Searches at any depth by name, so it also clears thumbnails that this binder did not
        // load.
        foreach (Icon thumb in root.GetLogicalDescendants().OfType<Icon>().Where(static icon => icon.Name == ThumbName).ToArray())
            Reset(thumb);
    }

    protected override string KeyOf(VehicleInfo data) => data.GetLoadGUID();

    protected override Task<CacheLease<UiSprite>?> LoadHandleAsync(VehicleInfo data) => VehicleThumbnailLoader.AsyncLoad(data);

    private static Icon? ThumbOf(Control card) => UDocUIUtil.FindElement<Icon>(card, ThumbName);
}
