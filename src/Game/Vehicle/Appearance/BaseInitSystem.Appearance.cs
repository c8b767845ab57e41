namespace Vantrel.Core;

// How a unit is painted.
public abstract partial class BaseInitSystem
{
    /// <summary>Counts requests to paint, so that one that took longer to load does not undo a newer one.</summary>
    private int _paintRequest;

    /// <summary>Paints the unit as its player has chosen for the season of the map, or for another one.</summary>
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

    protected void AddDecalComponent()
    {
        VehicleDecalComponent decals = RecycleClassManager.Get<VehicleDecalComponent>();
        decals.Init(new VehicleDecalComponentConfig(vehicleDecalPlacementData, this));
        Entity!.Add(decals);
    }

    private async Task ApplyVehicleCamoDataAsync(VehicleCamoData choice, MapData.Season overrideSeason)
    {
        MapData.Season season = overrideSeason != MapData.Season.None ? overrideSeason
            : MapDataManager.Instance.currentMap?.GetMapSeason() ?? MapData.Season.Universal;
        (MapData.Season Season, string Name, float Dirt, float Intensity) spring = (MapData.Season.Spring, choice.springCamo, choice.springDirtRange, choice.springCamoIntensity);
        (MapData.Season Season, string Name, float Dirt, float Intensity) summer = (MapData.Season.Summer, choice.summerCamo, choice.summerDirtRange, choice.summerCamoIntensity);
        (MapData.Season Season, string Name, float Dirt, float Intensity) winter = (MapData.Season.Winter, choice.winterCamo, choice.winterDirtRange, choice.winterCamoIntensity);

        CamouflageManager patterns = CamouflageManager.Instance;
        var paint = season switch
        {
            MapData.Season.Spring or MapData.Season.Autumn => spring with { Season = season },
            MapData.Season.Summer => summer,
            MapData.Season.Winter => winter,

            // A place without a season shows what there is.
            MapData.Season.Universal => new[] { spring, summer, winter }.FirstOrDefault(one => patterns.GetCamoByName(one.Name) is not null, spring),
            _ => default
        };
        if (paint.Name is null)
            return;

        int request = ++_paintRequest;
        CamouflageData? pattern = patterns.GetCamoByName(paint.Name) is { } proxy ? await proxy.AsyncLoadAsset() : null;
        if (this.IsAlive() && request == _paintRequest)
            ApplyCamo(paint.Season, pattern, paint.Dirt, choice.maskTexGuid, paint.Intensity, choice.camoMaskColors);
    }
}
