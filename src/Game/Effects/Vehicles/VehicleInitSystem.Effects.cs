namespace Vantrel.Core;

// What a vehicle leaves behind as it drives: smoke and tracks.
public sealed partial class VehicleInitSystem
{
    private const int FewestWheelsForMarks = 3;

    private void AddEngineSmoke()
    {
        if (vehicleTextData!.isEngineSmokeHidden)
            return;

        VehicleEngineSmokeComponent smoke = RecycleClassManager.Get<VehicleEngineSmokeComponent>();
        smoke.Init(new VehicleEngineSmokeConfig { vehicle = this });
        Entity!.Add(smoke);
    }

    /// <summary>Only the player's own vehicle leaves marks on the ground.</summary>
    private void LoadSkids()
    {
        if (!IsLocalPlayer() || CommonDataManager.Instance.GetBaseGraphic().isTrackMark != EToggleOption.opened ||
            CurEngineParam.TrackData is not { } track || vehicleComponents.trackController is not { } drive)
        {
            return;
        }

        CurEngineParam.markWidth = track.trackWidthSizeType == ETrackWidthSizeType.Manual
            ? track.manualTrackWidth
            : MeasureTrack(track) ?? CurEngineParam.markWidth;
        AddSkid(drive.leftWheelInfos);
        AddSkid(drive.rightWheelInfos);
    }

    /// <summary>The width of a link, or null if nobody knows.</summary>
    private static float? MeasureTrack(VehicleTrackData track)
    {
        if (track.GetTrackMesh(ETrackDirection.Right) is not { } link)
            return null;
        if (link.GetBelow<MeshRenderer>(inactive: true) is not { Mesh: { } mesh } renderer)
        {
            GameLog.Error(LogModule.Vehicle, "Failed to calculate bounds for track size");
            return null;
        }

        Matrix4x4.Invert(link.Transform.Matrix, out Matrix4x4 toLink);
        Vector3 extents = mesh.Bounds.Moved(renderer.Transform.Matrix * toLink * Matrix4x4.CreateScale(track.trackScale)).Extents;
        return 2 * MathF.Max(extents.X, MathF.Max(extents.Y, extents.Z));
    }

    private void AddSkid(IReadOnlyList<RoadWheelRuntimeInfo> wheels)
    {
        if (wheels.Count < FewestWheelsForMarks)
            return;

        WheelSkid skid = RecycleClassManager.Get<WheelSkid>();
        skid.Init(new WheelSkidConfig { WheelCollider = wheels[^2].col, MarkWidth = CurEngineParam.markWidth, TrackController = vehicleComponents.trackController });
        Entity!.Add(skid);
    }
}
