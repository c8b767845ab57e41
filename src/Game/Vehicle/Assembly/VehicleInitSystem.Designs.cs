namespace Vantrel.Core;

// Vehicles that players have built from parts.
public sealed partial class VehicleInitSystem
{
    /// <summary>The design from which the vehicle was built; null for ready-made vehicles.</summary>
    internal DIYUserDefined? Design { get; private set; }

    /// <summary>Builds model and parameters from the parts. Null if the design cannot be built; the unit is removed then.</summary>
    private async Task<SceneObject?> BuildDesignAsync(AbstractDIYVehicleInfo info, CancellationToken token)
    {
        AssemblyStep = "design";
        DIYUserDefined? design = await info.AsyncGetUserDefined();
        token.ThrowIfCancellationRequested();
        AssemblyStep = "parts";
        if (design is null || await DIYCreateVehicleUtil.AsyncCreateVehicle(design, null, isBindComponents: true, isAsyncNextframe: false, token) is not { } vehicle)
        {
            // Note in the info that the design exceeds the budget: the design itself may be loaded again for the next unit.
            info.isTooMuch |= design is { isTooMuch: true };
            GameLog.Error(LogModule.Vehicle, $"'{info.GetDisplayName()}' cannot be built, so it cannot take part");
            ManualDestroy();
            return null;
        }

        Design = design;
        vehicleTextData = vehicle.TextData;
        ApplyVehicleTextData();
        vehicle.Instance.Transform.SetPose(Vector3.Zero, Quaternion.Identity);
        return vehicle.Instance;
    }

    /// <summary>
    /// Attaches the trailers. Call when the vehicle is at its spawn point. Trailers are outside the vehicle's hit box, so those with
    /// armour get their own.
    /// </summary>
    private void AttachTrailers()
    {
        foreach (DIYTrailerComponent trailer in referenceManager!.trailerComponetList)
        {
            trailer.m_controllableVehicle = vehicleComponents.vehicleController;
            trailer.Attach(isReattach: false);
            Collider? box = trailer.ArmourBounds.Size.X > 0
                ? AddBox("HitBox-AABB", SceneLayers.HitBoxAABBLayer, trailer.ArmourBounds, trailer.Transform).Object.Get<Collider>()
                : null;
            Entity!.Get<VehicleDetectionComponent>()!.AddBox(box);
            OnSceneNodeDestroyed.AddListener(() =>
            {
                VehicleDetectionComponent.RemoveBox(box);
                if (trailer.Exists())
                    trailer.OnOwnerDestroyed();
            });
        }
    }

    /// <summary>Adds the guns and turrets that the design has beyond the first of each. Call after all others were created.</summary>
    private void CreateDesignedWeapons()
    {
        if (diyReferenceManager is not { } parts)
            return;

        for (int i = 0; i < parts.tankFireInitParamsList.Count; i++)
            RegisterTankFire(CreateTankFire(parts.tankFireInitParamsList[i].tankFireParamProvider!, parts.tankFireInitParamsList[i]), parts.simpleFireGunGuids[i].guid);
        for (int i = 0; i < parts.turretInitParamsList.Count; i++)
            RegisterTurretController(CreateTurretController(parts.turretInitParamsList[i]), parts.simpleFireTurretGuids[i].guid);
    }
}
