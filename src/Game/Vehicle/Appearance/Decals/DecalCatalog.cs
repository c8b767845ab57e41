using Vantrel.Core.Data;

namespace Vantrel.Core;

/// <summary>Something that the player can place on a vehicle: a decal, or a part of the workshop.</summary>
public sealed record DecalPickInfo(DecalTextureInfo? DecalTextureInfo, DIYItemData? ItemInfo = null)
{
    public string decalGuid => DecalTextureInfo?.name ?? "";
    public string itemGuid => ItemInfo?.itemGUID ?? "";

    public string GetDisplayName() => ItemInfo?.GetDisplayName() ?? DecalTextureInfo!.displayName.GetDisplayName();
}

/// <summary>All items of one origin: the game, the flags, or a package.</summary>
/// <param name="version">Version of a package; otherwise 0.</param>
/// <param name="order">Groups with lower values come first.</param>
public sealed record DecalCatalogGroup(string id, string displayName, string author, int version, int order)
{
    public const int ORDER_BUILT_IN = 0, ORDER_FLAG = 10, ORDER_MOD = 100;

    public List<DecalPickInfo> items { get; } = [];
}

public interface IDecalCatalogProvider
{
    /// <summary>Adds the provider's items, through <see cref="DecalCatalog.GetOrCreateGroup"/>.</summary>
    void Collect(List<DecalCatalogGroup> groups);
}

/// <summary>Lists everything that can be placed on a vehicle, for the editor.</summary>
public static class DecalCatalog
{
    /// <summary>The game's own items first, then the flags, then packages by name. Empty groups are omitted.</summary>
    public static List<DecalCatalogGroup> Build()
    {
        var groups = new List<DecalCatalogGroup>();
        foreach (IDecalCatalogProvider provider in (IDecalCatalogProvider[])[new VehicleDecalCatalogProvider(), VehicleDecalDataManager.Instance.Flags])
            provider.Collect(groups);
        return [.. groups.Where(static group => group.items.Count > 0).OrderBy(static group => group.order).ThenBy(static group => group.displayName, TextSearch.Order)];
    }

    /// <summary>Returns the existing group with the id of the wanted one. If there is none, adds the wanted one and returns it.</summary>
    public static DecalCatalogGroup GetOrCreateGroup(List<DecalCatalogGroup> groups, DecalCatalogGroup wanted)
    {
        if (groups.Find(group => group.id == wanted.id) is { } known)
            return known;

        groups.Add(wanted);
        return wanted;
    }
}

/// <summary>Decals and workshop items, grouped by their packages. The player's own files are in the game's group.</summary>
public sealed class VehicleDecalCatalogProvider : IDecalCatalogProvider
{
    public const string BUILT_IN_GROUP_ID = "built-in";

    public void Collect(List<DecalCatalogGroup> groups)
    {
        // Of two decals with the same name, only the first one can be placed.
        foreach (DecalTextureInfo decal in VehicleDecalDataManager.Instance.GetDecals().SelectMany(static set => set.texList)
            .Where(static decal => VehicleDecalDataManager.Instance.TryGetTextureInfo(decal.name, out DecalTextureInfo? known) && known == decal))
            DecalCatalog.GetOrCreateGroup(groups, GroupOf(decal.bundleInfo)).items.Add(new DecalPickInfo(decal));
        foreach (DIYItemData item in DIYDataManager.Instance.datas.OfType<DIYItemData>().Where(static item => !item.isModulePart))
            DecalCatalog.GetOrCreateGroup(groups, GroupOf(item.GetLoadedBundleInfo())).items.Add(new DecalPickInfo(null, item));
    }

    private static DecalCatalogGroup GroupOf(LoadedBundleInfo? package) => package is null || package.IsEmpty()
        ? new DecalCatalogGroup(BUILT_IN_GROUP_ID, GameInfo.Title, "", 0, DecalCatalogGroup.ORDER_BUILT_IN)
        : new DecalCatalogGroup(package.guid.Length > 0 ? package.guid : package.name, package.GetModName(), package.author, package.version, DecalCatalogGroup.ORDER_MOD);
}

/// <summary>The flags of the nations, as decals.</summary>
public sealed class FlagDecalSource : IDecalDataSource, IDecalCatalogProvider
{
    public const string DECAL_PREFIX = "flag-", GROUP_ID = "flag";

    private VehicleDecalData? _decalData;

    public VehicleDecalData? BuildDecalData() => _decalData ??= FlagManager.IsValid && FlagManager.Instance.GetFlags() is { Count: > 0 } flags
        ? new VehicleDecalData { guid = GROUP_ID, texList = [.. flags.Select(DecalOf).OfType<DecalTextureInfo>()] }
        : null;

    public void Collect(List<DecalCatalogGroup> groups)
    {
        var group = new DecalCatalogGroup(GROUP_ID, LocalizationManager.Get("Flag"), "", 0, DecalCatalogGroup.ORDER_FLAG);
        DecalCatalog.GetOrCreateGroup(groups, group).items.AddRange(BuildDecalData()?.texList.Select(static decal => new DecalPickInfo(decal)) ?? []);
    }

    /// <summary>Creates the decal of a flag. Adds mipmaps, which distant flags need and the texture of the interface does not have.</summary>
    private static DecalTextureInfo? DecalOf(Flag flag) => flag.GetIconFromYear(0) is not { } icon ? null : new DecalTextureInfo
    {
        name = DECAL_PREFIX + flag.guid,
        displayName = new LocalizedName(flag.flagName.ToUpperInvariant()),
        tex = icon is { Levels.Length: 1, Info.Format: PixelFormat.Rgba8Srgb } ? icon.WithMips(TextureWrap.Clamp) : icon
    };
}
