namespace Vantrel.Core;

// The drives of a vehicle, and its tracks.
public sealed partial class VehicleInitSystem
{
    /// <summary>Tracks of links cost much, so the player chooses who has them.</summary>
    private bool HasBeltsOfLinks()
    {
        if (CurEngineParam.TrackData is not { } data || !data.HasTrackMesh() || data.RelativeBones.Length + data.trackNodes.Count == 0)
            return false;

        ESuspensionOption choice = CommonDataManager.Instance.GetBaseGraphic().EffectiveSuspension;
        return isForceAdvanceTrack || data is DIYVehicleTrackData || choice == ESuspensionOption.all_players ||
            choice == ESuspensionOption.player_only && IsLocalPlayer();
    }

    private void CreateMotorSystems(MultiInputWrapperManageComponent input, bool hasBelts)
    {
        if (groundType != EGroundControlType.TrackController)
            throw new NotSupportedException($"there is no drive of the kind {groundType} yet");

        TrackController drive = RecycleClassManager.Get<TrackController>();
        drive.Init(new TrackControllerConfig { initSystem = this });
        vehicleComponents.trackController = drive;
        input.AddMapping(new GroundVehicleInputWrapper(drive));

        VehicleComponentsReferenceManager parts = referenceManager!;
        drive.rightUpperWheels = [.. parts.RightUpperWheels.Select(CreateWrapper)];
        drive.leftUpperWheels = [.. parts.LeftUpperWheels.Select(CreateWrapper)];
        drive.rightWheels = [.. parts.RightWheels.Select(CreateWrapper)];
        drive.leftWheels = [.. parts.LeftWheels.Select(CreateWrapper)];
        drive.leftTrack = parts.LeftTrack?.Get<MeshRenderer>();
        drive.rightTrack = parts.RightTrack?.Get<MeshRenderer>();
        drive.leftTrackBones = drive.leftWheels;
        drive.rightTrackBones = drive.rightWheels;
        drive.B_CalculateWheelOrBonePosition = hasBelts;
        Entity!.Add(drive);
    }

    /// <summary>
    /// A node around a wheel that stands straight, whatever the wheel's own axes are like: turned about X, it rolls.
    /// </summary>
    private Transform CreateWrapper(Transform wheel)
    {
        Transform wrapper = Scene.Create(wheel.Object.Name + "_Wrapper", wheel.Parent).Transform;
        wrapper.LocalPosition = wheel.LocalPosition;
        wrapper.LocalScale = wheel.LocalScale;
        wrapper.Rotation = referenceManager!.CenterOfGravity?.Transform.Rotation ?? InstanceMesh!.Transform.Rotation;
        wheel.SetParent(wrapper);
        return wrapper;
    }

    /// <summary>Last step before the pawn: whatever goes with the drives.</summary>
    private void WireDrives()
    {
        PassiveWaterInteractComponent water = RecycleClassManager.Get<PassiveWaterInteractComponent>();
        water.Init(new PassiveWaterInteractConfig { initSystem = this });
        Entity!.Add(water);
        vehicleComponents.passiveWaterInteractComponent = water;
    }
}
