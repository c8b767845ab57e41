namespace Vantrel.Core;

// Paint and decals of a unit.
public abstract partial class BaseInitSystem
{
    /// <summary>Counts paint requests, so that an older one that loads more slowly does not overwrite a newer one.</summary>
    private int _paintRequest;

    /// <summary>Applies the unit's camouflage for the season of the map, or for another one.</summary>
    public void AsyncApplyVehicleCamoData(MapData.Season overrideSeason)
    {
        if (vehicleCamoData is { } choice)
            ApplyVehicleCamoDataAsync(choice, overrideSeason).Forget("Painting a vehicle");
    }

    /// <inheritdoc cref="VehicleCamoManager.ApplyCamoData"/>
    public void ApplyCamo(
        MapData.Season season, CamouflageData? camouflageData, float dirtRange, string maskTexGuid, float intensity, List<VehicleCamoMaskColor>? camoMaskColors)
    {
        if (!TryGetGameComponent(out VehicleCamoManager? paint))
            return;

        paint.EnsureInitialized();
        paint.ApplyCamoData(season, camouflageData, maskTexGuid, dirtRange, intensity, camoMaskColors);
    }

    /// <inheritdoc cref="VehicleDecalComponent.AsyncApplyDecal"/>
    public Task<List<DecalRuntimeBindingData>> AsyncApplyDecal(VehicleDecalPlacementData? placementData, List<DecalRuntimeBindingData>? overrideBindings) =>
        Entity?.Get<VehicleDecalComponent>()?.AsyncApplyDecal(placementData, overrideBindings) ?? Task.FromResult(overrideBindings ?? []);

    public void RemoveDecal() => Entity?.Get<VehicleDecalComponent>()?.RemoveDecal();

    /// <inheritdoc cref="VehicleDecalComponent.GetDecalAttachSlots"/>
    public IReadOnlyList<Transform> GetDecalAttachSlots() => Entity?.Get<VehicleDecalComponent>()?.GetDecalAttachSlots() ?? [];

    protected void AddDecalComponent() => Entity!.Add<VehicleDecalComponent, VehicleDecalComponentConfig>(new(vehicleDecalPlacementData, this));

    private async Task ApplyVehicleCamoDataAsync(VehicleCamoData choice, MapData.Season overrideSeason)
    {
        MapData.Season season = overrideSeason != MapData.Season.None ? overrideSeason
            : MapDataManager.Instance.currentMap?.GetMapSeason() ?? MapData.Season.Universal;
        if (season == MapData.Season.None)
            return;

        // Without a season, any chosen pattern is shown. Autumn uses the paint of spring.
        CamouflageManager patterns = CamouflageManager.Instance;
        MapData.Season[] painted = [MapData.Season.Spring, MapData.Season.Summer, MapData.Season.Winter];
        if (!painted.Contains(season))
            season = painted.FirstOrDefault(one => season == MapData.Season.Universal && patterns.GetCamoByName(choice.PatternIn(one)) is not null, MapData.Season.Spring);

        int request = ++_paintRequest;
        CamouflageData? pattern = patterns.GetCamoByName(choice.PatternIn(season)) is { } proxy ? await proxy.AsyncLoadAsset() : null;
        await MaskTextureManager.Instance.AsyncLoadMaskTexture(choice.maskTexGuid);
        if (this.Exists() && request == _paintRequest)
            ApplyCamo(season, pattern, choice.DirtIn(season), choice.maskTexGuid, choice.IntensityIn(season), choice.camoMaskColors);
    }
}
