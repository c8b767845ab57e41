/*
 * Turns a record of the player's values into a built running gear, either for driving or as a
 * preview. The reference is initialized first, then cleared, then filled with wheels and belt
 * nodes side by side, and lastly the drive gets the path of the belts. The order matters, because
 * the drive's data is taken from the nodes that ApplyWheels has just made. A rule without a record
 * of the right type is built with default values.
 */
namespace Vantrel.Core.Data;

/// <summary>Builds the running gear of a design.</summary>
public sealed partial class DIYProceduralTrackData
{
    /// <summary>
    /// Binding components means a vehicle with a drive, so the flag is inverted to get the preview.
    /// </summary>
    public override Task AsyncBuildInstance(DIYRuntimeBindingData binding, bool isBindComponents) =>
        AsyncApplyRule(binding.rule, (DIYProceduralTrackReference)binding.reference!, isPreviewTrack: !isBindComponents);

    /// <param name="rule">Rule with the player's values.</param>
    /// <param name="trackReference">The running gear to build.</param>
    /// <param name="isPreviewTrack">True to show the belts without a drive.</param>
    public Task AsyncApplyRule(DIYUserDefined.Rule rule, DIYProceduralTrackReference trackReference, bool isPreviewTrack) =>
        AsyncApplyDualWheels(
            rule.GetCustomProperties(out DIYUserCustomizeProceduralTrackProperty? record) ? record : (DIYUserCustomizeProceduralTrackProperty)CreateDefaultProperty(),
            trackReference, isPreviewTrack);

    public async Task AsyncApplyDualWheels(DIYUserCustomizeProceduralTrackProperty record, DIYProceduralTrackReference trackReference, bool isPreviewTrack)
    {
        await trackReference.Initialize(this, record);
        // Time passes during the await, so the reference is checked again before its objects are
        // touched.
        if (!trackReference.Exists())
            return;

        trackReference.ClearTrack();
        ApplyWheels(ETrackDirection.Left, record, trackReference);
        ApplyWheels(ETrackDirection.Right, record, trackReference);
        // Must follow both calls of ApplyWheels, which clear and refill the node lists that are
        // read here.
        DescribeTracks(record, trackReference);
        // The height goes to Y and the forward distance to Z; sideways the centre stays in the
        // middle.
        if (trackReference.CenterOfGravity is { } center)
            center.Transform.LocalPosition = new Vector3(0, record.centerOfGravityHeight.GetValue(), record.centerOfGravityForward.GetValue());
        if (!isPreviewTrack)
            return;

        if (record.trackEnable.isEnabled)
        {
            trackReference.PreviewTracks(ETrackDirection.Left, record);
            trackReference.PreviewTracks(ETrackDirection.Right, record);
        }

        trackReference.PreviewCenterOfGravity();
    }

    /// <summary>Passes the path of the belts to the drive. Without nodes there are no belts.</summary>
    private void DescribeTracks(DIYUserCustomizeProceduralTrackProperty record, DIYProceduralTrackReference reference)
    {
        VehicleTrackData track = reference.GetVehicleTrackData()!;
        track.trackNodes = reference.GetTrackNodes();
        if (track is DIYVehicleTrackData own)
            own.EnableTrack = record.trackEnable.isEnabled;
        // With belts off or no preset found, the mesh lists, distance and scale below are left as
        // they were.
        if (!record.trackEnable.isEnabled || reference.GetTrackPreset(this, record) is not { } preset)
            return;

        track.useTrackMeshList = true;
        track.leftTrackMeshes = reference.GetTrackMeshList(ETrackDirection.Left);
        track.rightTrackMeshes = reference.GetTrackMeshList(ETrackDirection.Right);
        // The distance grows with the length scale of the links: 0.2 in the preset at a scale of
        // 1.5 gives 0.3.
        track.TrackDistance = preset.TrackDistance * record.trackLengthScale.GetValue();
        track.trackScale = new Vector3(record.trackWidthScale.GetValue(), record.trackThicknessScale.GetValue(), record.trackLengthScale.GetValue());
    }
}
