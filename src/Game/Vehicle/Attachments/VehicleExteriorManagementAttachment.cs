/*
 * Keeps one shared answer to whether a vehicle's exterior is shown, and passes it on to the parts
 * that draw it. Owners add and remove hide claims; when the claim set returns true, RefreshVisible
 * pushes the result to renderers, tracks, damage sticks and consumers. Renderers and track IKs are
 * gathered on activation, whereas the entity's consumers are looked up again at each refresh.
 */
namespace Vantrel.Core;

/// <summary>
/// Shows the exterior of a vehicle, or hides it while any owner
/// requests that, for instance because it is occluded.
/// </summary>
public sealed class VehicleExteriorManagementAttachment : GameComponent<VehicleAttachmentConfig>
{
    private readonly ClaimSet _hideClaims = new();
    private readonly List<MeshRenderer> _visibilityRenderers = [];
    /// <summary>
    /// Scratch list, filled and emptied within RefreshVisible.
    /// </summary>
    private readonly List<IExteriorVisibilityConsumer> _consumers = [];
    private readonly List<TrackIK> _trackIks = [];

    public PropValue<bool> isVisible { get; } = new(true);

    /// <summary>Hides the exterior until the owner releases it.</summary>
    public void AddHideObject(object owner)
    {
        if (_hideClaims.Add(owner))
            RefreshVisible();
    }

    public void RemoveHideObject(object owner)
    {
        if (_hideClaims.Remove(owner))
            RefreshVisible();
    }

    public override void OnActivate()
    {
        base.OnActivate();
        sceneObject!.Collect(_trackIks);
        // The mask test shifts the layer's own bit to the lowest place: with layer 3 and a mask of
        // 8, 8 >> 3 & 1 gives 1, and the renderer is left out.
        foreach (MeshRenderer renderer in Config.Vehicle!.vehicleComponents.renderers)
        {
            // Renderers of armour are not part of the exterior.
            if (renderer.Exists() && (RayUtil.ArmourMask >> renderer.Object.Layer & 1) == 0 && renderer.Object.Get<DIYTrailerRendererComponent>() is null)
                _visibilityRenderers.Add(renderer);
        }

        // Brings the renderers collected just now in line with the current claims.
        RefreshVisible();
    }

    public override void OnRecycled()
    {
        base.OnRecycled();
        _hideClaims.Reset();
        _visibilityRenderers.Clear();
        _trackIks.Clear();
        isVisible.Reset();
    }

    private void RefreshVisible()
    {
        if (Config.Vehicle is not { } vehicle)
            return;

        bool visible = !_hideClaims.isHeld.Get();
        foreach (MeshRenderer renderer in _visibilityRenderers)
        {
            if (renderer.Exists())
                renderer.Enabled = visible;
        }

        foreach (SplineTrackComponent track in vehicle.vehicleComponents.tracksControllers)
            track.ToggleTrackVisible(visible);
        vehicle.vehicleComponents.damageStickManager?.ToggleSticks(visible);

        Entity.GetAll(_consumers);
        _consumers.AddRange(_trackIks);
        foreach (IExteriorVisibilityConsumer consumer in _consumers)
            consumer.isVisible.Set(visible);
        _consumers.Clear();
        // Set last, so that a listener finds the parts above already switched.
        isVisible.Set(visible);
    }
}
