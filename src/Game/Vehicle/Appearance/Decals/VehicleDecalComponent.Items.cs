/*
 * Builds the workshop items named in decal slots and links their attachments to the vehicle.
 * AsyncCreateItem loads, strips, paints and tints a copy, which the caller keeps in DecalBindings;
 * the other members find items again through those bindings. Each application of decals
 * unregisters the attachments first, then changes and places the objects, and registers the
 * attachments again last. RemoveDecal likewise unregisters before it destroys anything.
 */
using Vantrel.Core.Data;

namespace Vantrel.Core;

// Workshop parts as decorations. They stop no shells and have no colliders.
public sealed partial class VehicleDecalComponent : IExteriorVisibilityConsumer
{
    private readonly List<(VehicleAttachmentMonoComponent Place, AbstractVehicleAttachment Attachment)> _registeredDecalAttachments = [];

    public PropValue<bool> isVisible { get; } = new(true);

    /// <summary>The renderers of the items.</summary>
    public IEnumerable<MeshRenderer> ItemRenderers => Items.SelectMany(static item => item.renderers).Where(static renderer => renderer.Exists());

    /// <summary>
    /// Evaluated anew on each use. Projectors and destroyed objects yield null here, which OfType
    /// drops.
    /// </summary>
    private IEnumerable<DIYBaseReference> Items => DecalBindings.Select(static binding => binding.instanceObject?.Get<DIYBaseReference>()).OfType<DIYBaseReference>();

    /// <summary>Creates an item, which is inactive until it is placed on the unit.</summary>
    private async Task<SceneObject?> AsyncCreateItem(string itemGuid, CancellationToken token)
    {
        // With null the caller adds no binding, so the next application tries this slot again.
        if (DIYDataManager.Instance.GetData(itemGuid) is not DIYItemData { isModulePart: false } part || await SimpleResourceManager.Instance.LoadSceneScopedAssetAsync<SceneObject>(part.ABLoadUri) is not { } template)
            return null;

        token.ThrowIfCancellationRequested();
        SceneObject item = Scene.Instantiate(template);
        item.Active = false;
        if (item.Get<DIYBaseReference>() is not { } reference)
            return item;

        foreach (SceneObject armour in reference.HitBoxs.Select(static plate => plate.Object).Concat(reference.InternalModules.Select(static module => module.Object)))
            armour.DestroyNow();
        item.Collect<Collider>(inactive: true).ForEach(static collider => collider.Remove());

        await DIYCreateVehicleUtil.PaintAsync(reference);
        // No binding holds the item yet, so if painting outlasts the request, it must be destroyed
        // here before the exception leaves.
        if (token.IsCancellationRequested)
            item.DestroyNow();
        token.ThrowIfCancellationRequested();
        reference.TintToVehicle((Vehicle as VehicleInitSystem)?.vehicleTextData?.paint ?? default);
        return item;
    }

    private void ShowItems(bool visible)
    {
        // Switches renderers, not Active, which Place uses to hide items whose part is missing.
        foreach (MeshRenderer renderer in ItemRenderers)
            renderer.Enabled = visible;
    }

    /// <summary>Registers the attachments on items, such as lamps, so that they work like those of the vehicle.</summary>
    private void RegisterDecalAttachments()
    {
        if (Vehicle is not VehicleInitSystem vehicle)
            return;

        foreach (VehicleAttachmentMonoComponent mount in Items.SelectMany(static item => item.attachments).Where(static mount => mount.Exists()))
        {
            // Only mounts that yield an attachment are recorded, so that exactly these are
            // withdrawn later.
            if (mount.Initialize(vehicle) is { } attachment)
                _registeredDecalAttachments.Add((mount, attachment));
        }

        if (_registeredDecalAttachments.Count == 0)
            return;

        vehicle.vehicleComponents.attachments.AddRange(_registeredDecalAttachments.Select(static known => known.Attachment));
        vehicle.vehicleComponents.NotifyAttachmentsChanged();
    }

    private void UnregisterDecalAttachments()
    {
        if (_registeredDecalAttachments.Count == 0)
            return;

        // The cast holds because only a VehicleInitSystem ever gets entries in the list.
        VehicleComponents components = ((VehicleInitSystem)Vehicle).vehicleComponents;
        // Removes only what items added; the vehicle's own attachments stay.
        components.attachments.RemoveAll(attachment => _registeredDecalAttachments.Exists(known => known.Attachment == attachment));
        components.NotifyAttachmentsChanged();
        _registeredDecalAttachments.ForEach(static known => known.Place.Clear());
        _registeredDecalAttachments.Clear();
    }
}
