/*
 * Gives a vehicle dust, track marks and dirt, depending on who controls it and on the graphics
 * settings. OnControllerChanged adds dust and marks as child components when the local player
 * takes over, and removes them when the player leaves. ApplySettings rebuilds them if the setting
 * for marks has changed by the time the settings are closed. FollowDirt runs on each of these
 * paths, because dirt may also apply to vehicles of others.
 */
using Vantrel.Core.Interface;

namespace Vantrel.Core;

/// <summary>Traces of driving: dust and marks for the player's vehicle, and dirt on the vehicles that the settings name.</summary>
public sealed class PlayerTracesAttachment : GameComponent<VehicleAttachmentConfig>, IPawnControlledComponent
{
    private const int MinWheelsForMarks = 3;

    private VehicleDynamicDirtyAttachment? _dirt;
    /// <summary>
    /// _hasMarks is the setting that the last AddTraces saw, not proof of marks: a vehicle without
    /// a track controller has it set too.
    /// </summary>
    private bool _isPlayer, _hasMarks;

    private static bool WantsMarks => CommonDataManager.Instance.GetBaseGraphic().isTrackMark == EToggleOption.opened;
    private VehicleInitSystem Vehicle => Config.Vehicle!;

    public override void OnActivate()
    {
        base.OnActivate();
        FollowDirt();
        OnControllerChanged();
    }

    public override void AddListeners()
    {
        base.AddListeners();
        Listen(CommonDataManager.SettingCallbacks.OnSettingsClosed, ApplySettings);
    }

    public void OnControllerChanging() { }

    public void OnControllerChanged()
    {
        if (Vehicle.IsLocalPlayer() == _isPlayer)
            return;

        // Must change before FollowDirt, which reads it.
        _isPlayer = !_isPlayer;
        FollowDirt();
        if (_isPlayer)
            AddTraces();
        else
            RemoveChildren();
    }

    public override void OnRecycled()
    {
        base.OnRecycled();
        _dirt = null;
        _isPlayer = _hasMarks = false;
    }

    private void ApplySettings()
    {
        FollowDirt();
        if (!_isPlayer || _hasMarks == WantsMarks)
            return;

        // Dust goes along with the marks, so AddTraces creates both again.
        RemoveChildren();
        AddTraces();
    }

    private void AddTraces()
    {
        _hasMarks = WantsMarks;
        if (Vehicle.vehicleComponents.trackController is not { } drive)
            return;

        foreach (WheelCollider wheel in drive.allWheelColliders)
            AddDust(wheel);
        AddMarks(drive);
    }

    /// <summary>Adds or updates the dirt, as the settings say. A vehicle that the player leaves keeps its dirt.</summary>
    private void FollowDirt()
    {
        EDynamicDustEffect choice = CommonDataManager.Instance.GetBaseGraphic().isDynamicDustEffect_v2;
        bool getsDirty = choice == EDynamicDustEffect.all_players || choice == EDynamicDustEffect.player_only && _isPlayer;
        if (getsDirty)
            _dirt ??= Entity.Add<VehicleDynamicDirtyAttachment, VehicleAttachmentConfig>(Config);
        _dirt?.SetEnabled(getsDirty || choice == EDynamicDustEffect.closed);
    }

    private void AddDust(WheelCollider wheel) => AddChild<WheelParticleComponent, WheelParticleComponentConfig>(new() { WheelCollider = wheel });

    private void AddMarks(TrackController drive)
    {
        TankControllerParameter numbers = Vehicle.CurEngineParam;
        if (!_hasMarks || numbers.TrackData is not { } track)
            return;

        // A manual width wins, then the measured one; if measuring fails, the width already in the
        // parameters stays.
        numbers.markWidth = track.trackWidthSizeType == ETrackWidthSizeType.Manual ? track.manualTrackWidth : MeasureTrack(track) ?? numbers.markWidth;
        foreach (IReadOnlyList<RoadWheelRuntimeInfo> wheels in (IReadOnlyList<RoadWheelRuntimeInfo>[])[drive.leftWheelInfos, drive.rightWheelInfos])
        {
            // The limit also guarantees that the second to last wheel, used below, exists. Each
            // side is checked by itself.
            if (wheels.Count < MinWheelsForMarks)
                continue;

            AddChild<WheelSkid, WheelSkidConfig>(new() { WheelCollider = wheels[^2].col, MarkWidth = numbers.markWidth });
        }
    }

    /// <summary>Width of a track link; null if it cannot be measured.</summary>
    private static float? MeasureTrack(VehicleTrackData track)
    {
        if (track.GetTrackMesh(ETrackDirection.Right) is not { } link)
            return null;
        if (link.GetBelow<MeshRenderer>(inactive: true) is not { Mesh: { } mesh } renderer)
        {
            GameLog.Error(LogModule.Vehicle, "Failed to calculate bounds for track size");
            return null;
        }

        // Brings the mesh bounds into the link's own space, so that the vehicle's rotation does
        // not inflate the box. Extents are half sizes, hence the doubling, and the longest axis
        // counts: extents of 0.3, 0.05 and 0.1 give a width of 0.6.
        Matrix4x4.Invert(link.Transform.Matrix, out Matrix4x4 toLink);
        Vector3 extents = mesh.Bounds.Transformed(renderer.Transform.Matrix * toLink * Matrix4x4.CreateScale(track.trackScale)).Extents;
        return 2 * MathF.Max(extents.X, MathF.Max(extents.Y, extents.Z));
    }
}
