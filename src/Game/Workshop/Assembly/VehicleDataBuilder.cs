/*
 * Build fills one VehicleTextData in a fixed order: drive from the hull, then turret, then gun,
 * and last the general state. That last step derives the vehicle's class from the turret action,
 * wheels and mass, so it must follow the others. A missing hull, turret or gun skips its step and
 * leaves the defaults in place.
 */
namespace Vantrel.Core;

/// <summary>Calculates the parameters of a vehicle from those of its parts. Some records in the result are the hull's own: do not change them.</summary>
internal sealed class VehicleDataBuilder(DIYUserDefined design, DIYRuntimeBindingData[] bindings)
{
    /// <summary>
    /// Exclusive upper limits of mass: 19999 is still LT, 20000 is MT, and 40000 is HT.
    /// </summary>
    private const int LightTank = 20000, MediumTank = 40000;

    private readonly PartRoles _parts = new(bindings);

    public VehicleTextData Build()
    {
        var numbers = new VehicleTextData
        {
            Name = design.definedName,
            AssetName = design.definedName,
            isTurretWrapper = false,
            vehicleSelfExplosionParams = [.. _parts.Charges.Select(static charge => new VehicleSelfExplosionTextParameter { explosionParam = charge.Data!.explosionParam })],
            tankModuleGuid = new TankModuleGuid { mainFireGunGuid = GuidOf(_parts.Gun.Binding), mainTurretGuid = GuidOf(_parts.Turret.Binding) }
        };
        if (_parts.Hull is { Data: { } hull, Reference: { } model, Binding.rule: var rule })
            ApplyDrive(numbers, hull, model, rule);
        // Without a turret, the action is still stored by itself, because the class depends on it:
        // a turretless vehicle can be SPG or TD.
        if (_parts.Turret is { Data: { } turret, Binding.rule: var turretRule })
            numbers.MTParameter = turret.GetTurretParameter(turretRule, _parts.TurretAction);
        else
            numbers.MTParameter.actionData = _parts.TurretAction is { } action ? DIYTurretData.GetTurretActionData(action) : null;
        if (_parts.Gun is { Data: { } gun, Binding.rule: var gunRule })
            numbers.TFParameter = gun.GetCustomTankFireParameter(gunRule);
        Live(numbers);
        return numbers;
    }

    /// <summary>
    /// A missing part also gets an object, so the GUID fields of the result are not null.
    /// </summary>
    public static VehicleModuleGuid GuidOf(DIYRuntimeBindingData? binding) => new() { guid = binding?.rule.ruleGuid ?? "" };

    private static void ApplyDrive(VehicleTextData numbers, ITrackHullData hull, ITrackHullReference model, DIYUserDefined.Rule rule)
    {
        // Both names refer to one object, so what is written to drive below ends up in the result.
        TankControllerParameter drive = numbers.PTCParameter = hull.GetTrackParameter(rule, model);
        if (model is DIYProceduralTrackReference chassis)
        {
            drive.TrackData = chassis.GetVehicleTrackData();
            // The node count is checked first because LengthOf reads the first node and would
            // throw on an empty list. Without nodes, the scale keeps its value.
            if (drive.TrackData is { trackNodes: { Count: > 0 } run })
                drive.trackDeltaMetreScale = LengthOf(run) / SplineTrackComponent.TravelFactor;
            // Without a wheel collider there are no steerable wheels, and the next line then makes
            // it a tracked vehicle.
            drive.steerableWheels = drive.TankWheelCollider is { } wheel ? chassis.GetSteerableWheels(rule, wheel) : [];
            drive.isWheelVehicle = drive.steerableWheels.Length > 0;
        }

        // A mirrored model has a negative scale, but the wheels need a positive one. The cast
        // requires that each hull model is a DIYBaseReference.
        drive.wheelScale = MathF.Abs(((DIYBaseReference)model).Transform.Scale.Y);
        // Other kinds of hull data end here; the remaining parameters exist only in DIYHullData.
        if (hull is not DIYHullData finished)
        {
            numbers.PassiveWaterInteractParameter.drowningCheckPointType = EDrowningCheckPointType.CustomPoints;
            return;
        }

        // Only fills a gap: a collider that came with the track parameter is kept.
        drive.TankWheelCollider ??= (model as DIYHullReference)?.wheelCollider;
        numbers.MechParameter = finished.MechParameter;
        numbers.LuaVehicleControllerParameter = finished.LuaVehicleControllerParameter;
        numbers.ShipControllerParameter = Afloat(finished.ShipControllerParameter, drive.wheelScale);
        numbers.PassiveWaterInteractParameter = finished.PassiveWaterInteractParameter;
        numbers.isEngineSmokeHidden = finished.isEngineSmokeHidden;
        numbers.engineSmokeParams = finished.engineSmokeParams;
        numbers.botPointParams = finished.botPointParams;
        numbers.paint = finished.paint;
        // The values are copied into the result's own state, to which Live adds more fields later.
        PlayerStateParameter state = numbers.PSParameter;
        (state.isCustomExplodeParticle, state.customExplodeParticles) = (finished.isCustomExplodeParticle, finished.customExplodeParticles);
        state.isOverrideCameraDistance = finished.isOverrideCameraDistance;
        state.overrideCameraDistance = state.overrideClassicCameraDistance = finished.overrideCameraDistance;
    }

    /// <summary>Adapts the buoyancy to a scaled hull, so that its draught is scaled as well.</summary>
    private static ShipControllerParameter Afloat(ShipControllerParameter ship, float scale)
    {
        // Here the hull's own record is returned, not a copy.
        if (scale == 1 || ship.sharedShipBuoyancyData is not { buoyancyForceStrength: > 0 } hull)
            return ship;

        // Both levels are copied before the write, since the buoyancy data would otherwise still
        // be the hull's. The variable hull keeps the unscaled values for the formula.
        ship = ship.Clone();
        ship.sharedShipBuoyancyData = hull.Copy();
        // The sum of offset and resting depth is scaled, then the depth is taken off again. With
        // offset 1, depth 0.5 and scale 2, the result is 1.5 * 2 - 0.5 = 2.5, so the sum grows
        // from 1.5 to 3.
        ship.sharedShipBuoyancyData.buoyancyCenterToBottomOffset = (hull.buoyancyCenterToBottomOffset + hull.RestingDepth) * scale - hull.RestingDepth;
        return ship;
    }

    /// <summary>
    /// Pairs each node with the next and the last with the first, so the belt is measured as a
    /// closed loop. Four left nodes at the corners of a 3 by 1 rectangle give 3 + 1 + 3 + 1 = 8.
    /// </summary>
    private static float LengthOf(List<TrackNode> belt) =>
        belt.Zip([.. belt.Skip(1), belt[0]], static (from, to) => Vector3.Distance(from.leftNode, to.leftNode)).Sum();

    private void Live(VehicleTextData numbers)
    {
        PlayerStateParameter state = numbers.PSParameter;
        state.Health = design.GetHp();
        state.nationType = design.GetNationType();
        // The first match decides: a turret action outranks wheels, and wheels outrank mass. A
        // wheeled vehicle with an SPGTurretAction is therefore SPG.
        state.vehicleType = ClassOf(numbers);
        if (_parts.Turret.Data is { } turret)
            state.viewRange = turret.viewRange;
        // The turret's view range, set above, remains only if there is no sight.
        if (_parts.Sight is not { Data: { } sight, Binding.rule: var rule })
            return;

        state.hasThermalVision = sight.GetHasThermal(rule);
        // The cast drops the fraction, so 450.9 becomes 450.
        state.viewRange = (int)sight.GetViewRange(rule);
        // Each profile is replaced only if the rule provides one; otherwise the state keeps what
        // it had.
        if (DIYSightData.TryGetThermalVisionProfile(rule, out ThermalVisionProfile? thermal))
            state.thermalVisionProfile = thermal;
        if (DIYSightData.TryGetZoomProfileData(rule, out ZoomProfileData? zoom))
            state.binocularZoomProfileData = zoom;
        if (DIYSightData.TryGetBinocularProfile(rule, out BinocularProfile? glasses))
            state.binocularProfile = glasses;
    }

    /// <summary>The vehicle's class.</summary>
    private static VehicleType ClassOf(VehicleTextData numbers) => numbers switch
    {
        { MTParameter.actionData: SPGTurretAction } => VehicleType.SPG,
        { MTParameter.actionData: not null } => VehicleType.TD,
        { PTCParameter.isWheelVehicle: true } => VehicleType.Wheels,
        { PTCParameter.Mass: < LightTank } => VehicleType.LT,
        { PTCParameter.Mass: < MediumTank } => VehicleType.MT,
        _ => VehicleType.HT
    };
}
