using System.Diagnostics.CodeAnalysis;
using GServerCrossPlatformGameImplSharedLibs.Message;
using Vantrel.Core.Data;
using Slot = Vantrel.Core.VehicleDecalPlacementData.SlotData;

namespace Vantrel.Core.GameMode;

/// <summary>
/// Editor for decals and attached objects on the garage's vehicle. It leaves the garage, but keeps its
/// scene, camera and vehicle. Every change goes into the profile at once, which is saved at the end.
/// </summary>
public sealed partial class DecalGameMode(BaseInitSystem vehicle) : BaseGameMode
{
    private VehicleDetectionComponent? _heldPlates;
    private bool _hasEnded;

    /// <summary>Raised when the decals have been placed anew, or one was attached to another part.</summary>
    public StableEvent OnPlacementChanged { get; } = new();

    /// <summary>Maximum number of decals on a vehicle.</summary>
    public static int SLOT_NUM => GameDataManager.isSupervisedVersion ? 2 : MessageBounds.MAX_DECALS;

    public BaseInitSystem Vehicle => vehicle;

    /// <inheritdoc cref="VehicleDecalComponent.GetDecalAttachSlots"/>
    public IReadOnlyList<Transform> slots => vehicle.GetDecalAttachSlots();

    /// <summary>Index of the selected slot.</summary>
    public PropValue<int> decalSlotIndex { get; } = new(0);

    /// <summary>Index of the part that was selected last. A decal that is put into an empty slot is attached to it.</summary>
    public PropValue<int> decalAttachSlotIndex { get; } = new(0);

    public VehicleDecalPlacementData decalPlacementData { get; private set; } = null!;

    public override bool IsContentEditor => true;

    public override bool IsOfflineMode() => true;
    public override bool HasBattleReward() => false;
    public override bool IsLockPlayerMouseInput() => false;
    public override bool CanShowTeam() => false;
    public override bool IsEnableMinimap() => false;

    public override void OnStartNode()
    {
        base.OnStartNode();
        AchievementManager profile = AchievementManager.Instance;
        string guid = vehicle.VehicleInfo!.GetLoadGUID();
        decalPlacementData = profile.TryGetVehicleDecalPlacementData(guid, out VehicleDecalPlacementData? known) ? known : profile.CreateVehicleDecalPlacementData(guid);
        decalSlotIndex.Set(Enumerable.Range(0, SLOT_NUM).Where(IsPlaceSlotEmpty).FirstOrDefault());

        // Keep the armour colliders active: outside the garage they would not be, and taps on the vehicle would hit nothing.
        if (vehicle.TryGetGameComponent(out _heldPlates))
            _heldPlates.AddHold(this);
        OpenAsync().Forget("Opening the decal editor");
    }

    public override void OnExitMode()
    {
        base.OnExitMode();
        _hasEnded = true;
        if (vehicle.Exists())
            _heldPlates?.RemoveHold(this);
        UDocUIManager.Instance.RemoveUI(UDocUIEnum.DECAL_PANEL);
        AchievementManager.Instance.SaveStorage();
    }

    /// <summary>
    /// Puts the picked decal into the chosen slot, on the same part of the vehicle as the
    /// slot's previous decal. Position and scale are kept only if it is the same decal again.
    /// </summary>
    public Task AsyncAddDecal(DecalPickInfo pickInfo)
    {
        if (!TryGetSlotData(decalSlotIndex.Get(), out Slot? slot))
            decalPlacementData.slots.Add(slot = new Slot { slotId = decalSlotIndex.Get() });
        if (slot.IsEmpty() || slot.attachedIndex >= slots.Count)
            slot.attachedIndex = decalAttachSlotIndex.Get();

        if ((slot.decalGuid, slot.itemGuid) != (pickInfo.decalGuid, pickInfo.itemGuid))
            (slot.localPosition, slot.localEulerAngles, slot.localScale) = (default, default, Stored(Vector3.One));
        (slot.decalGuid, slot.itemGuid) = (pickInfo.decalGuid, pickInfo.itemGuid);
        return ApplyAsync();
    }

    public Task AsyncRemoveDecal(int slotId) => decalPlacementData.slots.RemoveAll(slot => slot.slotId == slotId) > 0 ? ApplyAsync() : Task.CompletedTask;

    /// <summary>
    /// Attaches a decal to another part, with which it then moves. A decal is projected onto that part; an attached object stays where it is.
    /// </summary>
    public void ReattachSlot(int slotId, int newAttachIndex)
    {
        decalAttachSlotIndex.Set(newAttachIndex);
        if (!TryGetSlotData(slotId, out Slot? slot) || slot.IsEmpty() || slot.attachedIndex == newAttachIndex)
            return;

        slot.attachedIndex = newAttachIndex;
        if (TryGetInstanceObject(slotId, out SceneObject? placed))
        {
            placed.Transform.SetParent(slots[newAttachIndex]);
            placed.Active = true;
            placed.GetBelow<DecalProjector>()?.Receivers = VehicleDecalComponent.ReceiversOf(vehicle, slots[newAttachIndex]);
            ApplyDecalPlacement(slotId);

            // Project the decal onto the new part, as seen from the camera. At its old position, the old part might hide it.
            if (slot.GetDecalType() == EDecalType.Decal && !RayCastDecalFromRay(slotId, RayToPart(newAttachIndex)))
                AlignDecal(slotId);
        }

        OnPlacementChanged.Invoke();
    }

    /// <summary>
    /// A ray from the camera to the centre of a part. A ray to the part's origin
    /// might miss, since that may lie on the ground or beside the barrel.
    /// </summary>
    public Ray RayToPart(int attachIndex)
    {
        Vector3 eye = CamManager.Instance.GetGameCamera()?.Transform.Position ?? Vector3.Zero;
        Vector3 middle = attachIndex == 0 ? vehicle.GetPlayerPosition() : MiddleOf(slots[attachIndex]);
        return new Ray(eye, VectorMath.NormalizeOrZero(middle - eye));
    }

    private Vector3 MiddleOf(Transform slot)
    {
        IEnumerable<BaseArmorMono> pieces = [.. vehicle.GetHitBoxes(), .. VehicleModuleUtil.GetModules(vehicle).Where(static module => module.moduleType == EInternalModuleType.Barrel)];
        Vector3[] middles = [.. pieces.Where(piece => FindSlotIndexFromTransform(piece.Transform) is >= 0 and var own && slots[own].Parent == slot.Parent).Select(static piece => piece.GetCenterPosition())];
        return middles.Length == 0 ? slot.Position : middles.Aggregate(Vector3.Add) / middles.Length;
    }

    public bool IsPlaceSlotEmpty(int slotId) => !TryGetSlotData(slotId, out Slot? slot) || slot.IsEmpty();

    public bool TryGetSlotData(int slotId, [NotNullWhen(true)] out Slot? slot) => (slot = decalPlacementData.slots.Find(one => one.slotId == slotId)) is not null;

    public bool TryGetBinding(int slotId, [NotNullWhen(true)] out DecalRuntimeBindingData? binding) =>
        (binding = vehicle.Entity?.Get<VehicleDecalComponent>()?.DecalBindings.Find(one => one.slotId == slotId)) is not null;

    /// <summary>Finds the object of a decal. Returns false also while the object is still being created.</summary>
    public bool TryGetInstanceObject(int slotId, [NotNullWhen(true)] out SceneObject? placed) =>
        (placed = TryGetBinding(slotId, out DecalRuntimeBindingData? binding) ? binding.instanceObject : null) is not null;

    /// <summary>Name of the slot's decal. If its package is missing, this is the GUID of a flat decal, and empty for an attached object.</summary>
    public string GetSlotDisplayName(int slotId)
    {
        if (!TryGetSlotData(slotId, out Slot? slot))
            return "";

        string name = DIYDataManager.Instance.GetData(slot.itemGuid)?.GetDisplayName() ?? VehicleDecalDataManager.Instance.GetDisplayName(slot.decalGuid);
        return name.Length > 0 ? name : slot.decalGuid;
    }

    /// <summary>Index in <see cref="slots"/> of the part that contains the transform; -1 if it is not part of the vehicle.</summary>
    public int FindSlotIndexFromTransform(Transform? hitTransform)
    {
        for (Transform? part = hitTransform; part is not null; part = part.Parent)
        {
            for (int i = 0; i < slots.Count; i++)
            {
                if (slots[i].Parent == part)
                    return i;
            }
        }

        return -1;
    }

    private static SerializeVector3 Stored(Vector3 value) => new(value.X, value.Y, value.Z);

    private async Task OpenAsync()
    {
        await ApplyAsync();
        if (!_hasEnded)
            UDocUIManager.Instance.ShowGameComponentUI(UDocUIEnum.DECAL_PANEL);
    }

    private async Task ApplyAsync()
    {
        await vehicle.AsyncApplyDecal(decalPlacementData, null);
        OnPlacementChanged.Invoke();
    }
}
