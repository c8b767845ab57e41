namespace Vantrel.Core;

// Derived parameters of the whole vehicle, and the buffs that it starts with.
public sealed partial class VehicleInitSystem
{
    public override void RefreshInitialBuffs()
    {
        base.RefreshInitialBuffs();
        AddBuffs(vehicleTextData!.buffRefs);
        Entity?.Get<VehicleCrewAttachment>()?.AddCrewBuff();
        InitTankFireBuffs();
        AddStandingBuffs();
    }

    /// <summary>Sets defaults for missing parameters. The vehicle has its own copy of the parameters, so no other one is affected.</summary>
    private void ApplyVehicleTextData()
    {
        VehicleTextData data = vehicleTextData!;
        if (data.CarControllerParameter.isCar)
        {
            GameDialog.Tell(LocalizationManager.Get("CarControllerDeprecated"));
            throw new NotSupportedException("Car Controller is not supported");
        }

        VehicleVfxWarmup.Warm(data);
        GiveGears(data);
        ChooseSight(data.PSParameter);
        if (data.PSParameter.vehicleType == VehicleType.SPG)
            VehicleInfo?.isArtillery = true;
        if (data.PSParameter.vehicleType == VehicleType.TD && data.GetTurretParam() is { actionData: null } turret)
        {
            turret.actionData = new TDTurretAction();
            data.SetTurretParam(turret);
        }

        groundType = data.GetGroundType();
        CreateRadar(data.groundAARadarData);
    }

    private void GiveGears(VehicleTextData data)
    {
        TankControllerParameter engine = data.GetEngineParam();
        GearParameter gearbox = engine.gearParameter;
        if (gearbox is { enableGear: true, gears.Length: > 0 })
            return;

        string fault = gearbox.enableGear ? "gear correctly" : "gear";
        GameLog.Info(LogModule.Vehicle, $"{VehicleInfo!.GetDisplayName()} has not set {fault}. Default gear setting is set automatically.");
        gearbox.gears = GearUtil.GetInitialGears(gearbox, engine.maxSpeed);
        gearbox.enableGear = true;
    }

    /// <summary>Selects how the crew measures distances, and whether the gun elevates automatically: better for vehicles of higher ranks.</summary>
    private void ChooseSight(PlayerStateParameter state)
    {
        if (state.isOverrideSightDistanceType)
            return;

        int rank = VehicleInfo!.GetRank();
        state.sightDistanceType = rank switch
        {
            <= 5 => ESightDistanceType.None,
            <= 10 => ESightDistanceType.Standard,
            <= 15 => ESightDistanceType.XRay,
            _ => ESightDistanceType.Instant
        };
        state.isAutoGunElevation = rank > 10;
    }
}
