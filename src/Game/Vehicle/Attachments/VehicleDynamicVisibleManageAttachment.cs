namespace Vantrel.Core;

/// <summary>Occlusion culling for the vehicles of bots and other players.</summary>
public sealed class VehicleDynamicVisibleManageAttachment : OcclusionCullTargetComponent<VehicleAttachmentConfig>
{
    private const float BoundingRadiusMargin = 3;

    private VehicleExteriorManagementAttachment? _exteriorManagement;

    public override BaseInitSystem Host => Config.Vehicle!;

    public override void OnActivate()
    {
        _exteriorManagement = Entity.Get<VehicleExteriorManagementAttachment>();
        if (_exteriorManagement is null)
            GameLog.Error(LogModule.Vehicle, "Failed to find exterior management!");
        base.OnActivate();
    }

    public override void OnRecycled()
    {
        base.OnRecycled();
        _exteriorManagement = null;
    }

    /// <summary>The four corners of the vehicle at half its height, its top, the main point at which bots aim, and the muzzle.</summary>
    protected override void BuildProbe(List<VirtualTransform> viewPoints, out int probeIndex, out Transform center, out float radius)
    {
        VehicleInitSystem vehicle = Config.Vehicle!;
        Transform model = vehicle.InstanceMesh!.Transform;
        Vector3 middle = vehicle.hitboxBounds.Center, half = vehicle.hitboxBounds.Size / 2;
        if (vehicle.GetBotPoint() is { } botPoint)
            viewPoints.Add(botPoint);
        foreach ((int x, int z) in ((int, int)[])[(-1, 1), (1, 1), (-1, -1), (1, -1)])
            viewPoints.Add(new VirtualTransform(model, middle + new Vector3(x * half.X, 0, z * half.Z)));

        probeIndex = viewPoints.Count;
        viewPoints.Add(new VirtualTransform(model, middle + new Vector3(0, half.Y, 0)));
        if (vehicle.vehicleComponents.mainTankFire?.GetFireEffectPoint() is { } muzzle)
            viewPoints.Add(muzzle);

        center = vehicle.vehicleComponents.mainBodyTransform!;
        radius = half.Length() + BoundingRadiusMargin;
    }

    protected override void RefreshVisible()
    {
        // Only the rendering is affected: the rules must not depend on where the player looks.
        if (IsVisible || !CommonDataManager.Instance.GetBaseGraphic().isDynamicOcclusion.ToBool())
            _exteriorManagement?.RemoveHideObject(this);
        else
            _exteriorManagement?.AddHideObject(this);
    }
}
