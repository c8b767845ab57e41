namespace Vantrel.Core;

/// <summary>Knows the designs of the marks that gunners paint on their barrels. Of two with one GUID the first stays.</summary>
public sealed class GunMarkManager : IManager<GunMarkManager>
{
    private readonly List<GunMarkData> _gunMarkDataList = [];

    /// <summary>So many kills with a vehicle earn each variant of a design.</summary>
    public static IReadOnlyList<int> KillThresholds { get; } = [15, 150, 350];

    public void AddExternalGunMark(GunMarkData? data)
    {
        if (data is { guid.Length: > 0 } && GetGunMarkByGuid(data.guid) is null)
            _gunMarkDataList.Add(data);
    }

    /// <summary>Its package goes.</summary>
    public void RemoveExternalGunMark(GunMarkData data) => _gunMarkDataList.Remove(data);

    public IReadOnlyList<GunMarkData> GetAllGunMarks() => _gunMarkDataList;

    public GunMarkData? GetGunMarkByNation(NationType nation) => _gunMarkDataList.Find(design => design.nationType == nation);

    public GunMarkData? GetGunMarkByGuid(string guid) => _gunMarkDataList.Find(design => design.guid == guid);

    /// <summary>Null for a design or a variant that there is not.</summary>
    public Texture? GetTexture(string guid, int variantIndex) => GetGunMarkByGuid(guid)?.variants.ElementAtOrDefault(variantIndex);

    /// <summary>Those of the nation's first design, and then the American ones, which suit everybody.</summary>
    public List<Texture> GetAvailableTextures(NationType vehicleNation) =>
        [.. new[] { vehicleNation, NationType.US }.Distinct().SelectMany(nation => GetGunMarkByNation(nation)?.variants ?? []).OfType<Texture>()];

    protected override void OnCreated()
    {
        base.OnCreated();
        GameRoot.GlobalCoreConfig.builtInGunMarkConfig.GetGunMarkDataList().ForEach(AddExternalGunMark);
    }
}
