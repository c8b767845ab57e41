namespace Vantrel.Core;

/// <summary>A record that says which vehicle a pawn is the body of.</summary>
public interface IVehiclePawnConfig
{
    VehicleInitSystem? VehicleInitSystem { get; }
}

/// <summary>The body of a ground vehicle or ship, whoever drives it: its optics, its consumables, its death.</summary>
public abstract class BaseVehiclePawn<T> : BasePawn<T>, IVehiclePawn, ISupplyable where T : struct, IVehiclePawnConfig
{
    private const int FIRE_EXTINGUISHER_COUNT = 2;
    private const float FIRE_EXTINGUISHER_INTERVAL = 30;

    /// <summary>What sights and binoculars can do if nothing else is said about them.</summary>
    private static readonly (float, float) PlainSight = (1.9f, 3.5f);
    private static readonly (float, float) GoodSight = (3, 12);

    /// <summary>Vehicles of higher ranks have better sights.</summary>
    private const int LastRankWithPlainSight = 7;

    public VehicleInitSystem? vehicleSystem { get; private set; }
    public override BaseInitSystem? InitSystem => vehicleSystem;
    public VehicleConsumeItem SmokeConsumeItem { get; } = new();
    public VehicleConsumeItem FireExtinguisherItem { get; } = new();

    private PlayerStateParameter State => vehicleSystem!.CurPlayerStateParam;

    protected override void OnInit()
    {
        base.OnInit();
        vehicleSystem = Config.VehicleInitSystem;
    }

    public override void OnActivate()
    {
        base.OnActivate();
        SmokeConsumeItem.Initialize(State.smokeEmitProfile.size, State.smokeEmitProfile.smokeInterval);
        FireExtinguisherItem.Initialize(FIRE_EXTINGUISHER_COUNT, FIRE_EXTINGUISHER_INTERVAL);
    }

    public int GetViewRange() => (int)MathF.Round(ViewRangeBuffedCoff.GetBuffValue(State.viewRange));

    public (float min, float max) GetZoomRatio(ECameraZoomType zoomType)
    {
        if (GameDataManager.ZoomRatio == EGameDifficult.Arcade)
            return zoomType == ECameraZoomType.Sight ? (4, 30) : GoodSight;

        ZoomProfileData? profile = ProfileOf(zoomType);
        if (profile is not null)
            return (profile.minRatio, profile.maxRatio);
        return zoomType == ECameraZoomType.Sight && vehicleSystem!.VehicleInfo!.GetRank() <= LastRankWithPlainSight ? PlainSight : GoodSight;
    }

    public bool HasThermalVision(ECameraZoomType zoomType) =>
        ProfileOf(zoomType) is { isVisionOverride: true } profile ? profile.isThermalVision : State.hasThermalVision;

    public virtual bool CanUserControlGun() => true;

    /// <summary>Another man takes the place of a dead one without being told.</summary>
    public virtual bool IsAutoSubstituteCrew() => false;
    public virtual void SupplyAmmunition(SupplyState supplyState, float duration) { }
    public virtual void SupplyHP(SupplyState supplyState, float duration) { }
    public virtual void WaterDrown(SupplyState supplyState, float duration) { }

    public override void OnRecycled()
    {
        base.OnRecycled();
        vehicleSystem = null;
        SmokeConsumeItem.Reset();
        FireExtinguisherItem.Reset();
    }

    private ZoomProfileData? ProfileOf(ECameraZoomType zoomType) =>
        zoomType == ECameraZoomType.Sight ? vehicleSystem!.CurMainTankFireParam.zoomProfileData : State.binocularZoomProfileData;
}
