namespace Vantrel.Core;

public enum EDecalRuntimeType { None = 0, Decal = 1, Object = 2 }

/// <summary>The scene object for one slot of a unit's decals, and its source.</summary>
public sealed record DecalRuntimeBindingData(EDecalRuntimeType decalRuntimeType, int slotId, string texName, string itemGuid, Transform instanceTransform)
{
    public SceneObject? instanceObject => instanceTransform.Object.IsGone ? null : instanceTransform.Object;
}

public readonly record struct VehicleDecalComponentConfig(VehicleDecalPlacementData? PlacementData, BaseInitSystem Vehicle);

/// <summary>Places the player's decals and items on the unit. Each moves with the part to which it is attached.</summary>
public sealed partial class VehicleDecalComponent : GameComponent<VehicleDecalComponentConfig>
{
    private const float MinScale = 0.025f, MaxScale = 5;

    private readonly List<Transform> _decalSlots = [];
    private readonly Lifetime _life = new();

    /// <summary>The last request to apply decals. It waits for all earlier ones.</summary>
    private Task _applyQueue = Task.CompletedTask;

    public List<DecalRuntimeBindingData> DecalBindings { get; private set; } = [];

    public BaseInitSystem Vehicle => Config.Vehicle;

    public static void DestroyDecalBinding(DecalRuntimeBindingData binding) => SceneNodeManager.ObjectDestroy(binding.instanceObject);

    public void PostInit()
    {
        if (Config.PlacementData is { } placement)
            AsyncApplyDecal(placement, null).Forget("Putting decals on a vehicle");
    }

    /// <summary>Applies the decals of a record to the unit, after all earlier requests.</summary>
    /// <param name="placementData">Without one, no decal changes.</param>
    /// <param name="overrideBindings">A list of the caller, which is updated and replaces <see cref="DecalBindings"/>.</param>
    public Task<List<DecalRuntimeBindingData>> AsyncApplyDecal(VehicleDecalPlacementData? placementData, List<DecalRuntimeBindingData>? overrideBindings)
    {
        Task<List<DecalRuntimeBindingData>> applying = ApplyAfter(_applyQueue, _life.Token);
        _applyQueue = applying;
        return applying;

        async Task<List<DecalRuntimeBindingData>> ApplyAfter(Task before, CancellationToken token)
        {
            // Wait for the earlier request even if it fails: its own caller is told of the failure.
            await Task.WhenAny(before);
            token.ThrowIfCancellationRequested();
            List<DecalRuntimeBindingData> bindings = DecalBindings = overrideBindings ?? DecalBindings;
            if (placementData is not null && bindings.Count + placementData.slots.Count > 0)
                await ImplAsyncApplyDecal(placementData, bindings, token);
            return bindings;
        }
    }

    public void RemoveDecal()
    {
        UnregisterDecalAttachments();
        DecalBindings.ForEach(DestroyDecalBinding);
        DecalBindings.Clear();
    }

    /// <summary>
    /// The parts to which decals can be attached: the hull, then for each turret the turret, its gun, and the part of the gun that recoils.
    /// </summary>
    public IReadOnlyList<Transform> GetDecalAttachSlots()
    {
        if (_decalSlots.Count > 0)
            return _decalSlots;

        Transform hull = Vehicle.GetRigidbody()?.Transform ?? Vehicle.Body!;
        _decalSlots.Add(SlotOn(hull));
        foreach (TurretController turret in Turrets(Vehicle))
        {
            Transform ring = turret.turretTransform ?? hull, gun = turret.gunTransform ?? ring;
            _decalSlots.AddRange([SlotOn(ring), SlotOn(gun), SlotOn(turret.dymTransform ?? gun)]);
        }

        return _decalSlots;

        static Transform SlotOn(Transform part) => Scene.Create("DecalSlot", part).Transform;
    }

    public override void OnActivate()
    {
        base.OnActivate();
        _life.Begin();
        isVisible.OnValueChanged += (_, visible) => ShowItems(visible);
    }

    public override void OnDeactivate()
    {
        _life.End();
        RemoveDecal();
        _decalSlots.ForEach(static slot => SceneNodeManager.ObjectDestroy(slot.Object));
        _decalSlots.Clear();
        base.OnDeactivate();
    }

    public override void OnRecycled()
    {
        base.OnRecycled();
        (DecalBindings, _applyQueue) = ([], Task.CompletedTask);
        isVisible.Reset();
    }

    private static IEnumerable<TurretController> Turrets(BaseInitSystem unit) => unit is VehicleInitSystem vehicle ? vehicle.vehicleComponents.turretControllerList : [];

    private static Vector3 ToVector(SerializeVector3 stored) => new(stored.x, stored.y, stored.z);

    private async Task ImplAsyncApplyDecal(VehicleDecalPlacementData placement, List<DecalRuntimeBindingData> bindings, CancellationToken token)
    {
        DecalReferenceComponent.Ensure(Vehicle.Object);
        UnregisterDecalAttachments();
        foreach (DecalRuntimeBindingData stale in bindings.FindAll(binding => SlotOf(binding) is null))
        {
            DestroyDecalBinding(stale);
            bindings.Remove(stale);
        }

        foreach (VehicleDecalPlacementData.SlotData slot in placement.slots.ToArray())
        {
            (string decal, string item) = (slot.decalGuid, slot.itemGuid);
            if (!bindings.Exists(binding => binding.slotId == slot.slotId) && await AsyncLoadDecalObject(decal, item, token) is ({ } made, var kind))
                bindings.Add(new DecalRuntimeBindingData(kind, slot.slotId, decal, item, made.Transform));
        }

        token.ThrowIfCancellationRequested();
        foreach (DecalRuntimeBindingData binding in bindings)
            Place(binding.instanceObject, SlotOf(binding));
        ShowItems(isVisible.Get());
        RegisterDecalAttachments();

        VehicleDecalPlacementData.SlotData? SlotOf(DecalRuntimeBindingData binding) =>
            placement.slots.Find(slot => slot.slotId == binding.slotId) is { } slot && slot.decalGuid == binding.texName && slot.itemGuid == binding.itemGuid ? slot : null;
    }

    private async Task<(SceneObject? Made, EDecalRuntimeType Kind)> AsyncLoadDecalObject(string decal, string item, CancellationToken token) =>
        await VehicleDecalDataManager.Instance.AsyncGetDecalTexture(decal) is { } texture
            ? (await AsyncCreateDecalProjector(texture, null, token), EDecalRuntimeType.Decal)
            : (await AsyncCreateItem(item, token), EDecalRuntimeType.Object);

    /// <summary>Attaches a decal or item to its part. Hides it if the unit does not have that part.</summary>
    private void Place(SceneObject? instance, VehicleDecalPlacementData.SlotData? slot)
    {
        Transform? holder = slot is null ? null : GetDecalAttachSlots().ElementAtOrDefault(slot.attachedIndex);
        instance?.Active = holder is not null;
        if (instance is null || slot is null || holder is null)
            return;

        Vector3 scale = ToVector(slot.localScale);
        instance.Transform.SetParent(holder, keepWorldPose: false);
        instance.Transform.SetLocalPose(ToVector(slot.localPosition), Turn.Euler(ToVector(slot.localEulerAngles)));
        instance.Transform.LocalScale = scale.LengthSquared() < 1e-10f ? Vector3.One : Vector3.Clamp(scale, new Vector3(MinScale), new Vector3(MaxScale));
        instance.GetBelow<DecalProjector>()?.Receivers = ReceiversOf(Vehicle, holder);
    }
}
