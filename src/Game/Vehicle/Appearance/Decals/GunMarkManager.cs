namespace Vantrel.Core;

/// <summary>Manages the designs of gun marks. Of two with the same GUID, the first one counts.</summary>
public sealed class GunMarkManager : IManager<GunMarkManager>
{
    private readonly List<GunMarkData> _gunMarkDataList = [];

    /// <summary>Kills with a vehicle that unlock the first three variants of a design.</summary>
    public static IReadOnlyList<int> KillThresholds { get; } = [15, 150, 350];

    public void AddExternalGunMark(GunMarkData? data)
    {
        if (data is { guid.Length: > 0 } && GetGunMarkByGuid(data.guid) is null)
            _gunMarkDataList.Add(data);
    }

    /// <summary>Removes a design. Called when its package is unloaded.</summary>
    public void RemoveExternalGunMark(GunMarkData data) => _gunMarkDataList.Remove(data);

    public IReadOnlyList<GunMarkData> GetAllGunMarks() => _gunMarkDataList;

    public GunMarkData? GetGunMarkByNation(NationType nation) => _gunMarkDataList.Find(design => design.nationType == nation);

    public GunMarkData? GetGunMarkByGuid(string guid) => _gunMarkDataList.Find(design => design.guid == guid);

    /// <summary>The texture of a gun mark; null if there is none.</summary>
    public Texture? GetTexture(string guid, int variantIndex) => GetGunMarkByGuid(guid)?.variants.ElementAtOrDefault(variantIndex);

    /// <summary>The variants of the nation's first design, then the American ones, which all nations can use.</summary>
    public List<Texture> GetAvailableTextures(NationType vehicleNation) =>
        [.. new[] { vehicleNation, NationType.US }.Distinct().SelectMany(nation => GetGunMarkByNation(nation)?.variants ?? []).OfType<Texture>()];

    protected override void OnCreated()
    {
        base.OnCreated();
        GameRoot.GlobalCoreConfig.builtInGunMarkConfig.GetGunMarkDataList().ForEach(AddExternalGunMark);
    }
}
