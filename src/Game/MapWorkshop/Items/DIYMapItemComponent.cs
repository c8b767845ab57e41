using Vantrel.Core.GameMode;

namespace Vantrel.Core;

/// <summary>
/// Base class of items on player-built maps. In the workshop they can be picked and changed; in battle
/// they have their effect. A deleted item stays inactive, in case the deletion is undone.
/// </summary>
public abstract class DIYMapItemComponent : SceneListener
{
    /// <summary>Types of which a map can have only one item.</summary>
    private static readonly HashSet<Type> ItemSingletonSet =
        [typeof(DIYMapLightItemComponent), typeof(DIYMapFogItemComponent), typeof(DIYMapEnvironSkyItemComponent), typeof(DIYMapNavConfigItemComponent), typeof(DIYMapSubSceneComponent)];

    /// <summary>Types that exclude each other: the dynamic sky has its own light and fog.</summary>
    private static readonly Dictionary<Type, Type[]> ItemComponenntForbiddenMap = new()
    {
        [typeof(DIYMapLightItemComponent)] = [typeof(DIYMapEnvironSkyItemComponent)],
        [typeof(DIYMapFogItemComponent)] = [typeof(DIYMapEnvironSkyItemComponent)],
        [typeof(DIYMapEnvironSkyItemComponent)] = [typeof(DIYMapLightItemComponent), typeof(DIYMapFogItemComponent)]
    };

    /// <summary>Sorts items in the order of their creation, which differs from the order in which their models are loaded.</summary>
    public static readonly Comparer<DIYMapItemComponent> ByOrder = Comparer<DIYMapItemComponent>.Create(static (a, b) => (a.Order, a.Id).CompareTo((b.Order, b.Id)));

    private readonly List<(RigidBody Body, bool WasKinematic)> _rigidBodies = [];

    public DIYMapBaseData baseData { get; private set; } = null!;

    /// <summary>GUID of this copy in the design.</summary>
    public string ruleGuid { get; set; } = "";

    /// <summary>Number of the item in the order of creation, by which <see cref="ByOrder"/> sorts.</summary>
    public int Order { get; internal set; }

    /// <summary>False if the item was created for the map workshop.</summary>
    public bool runtimeMode { get; private set; }

    /// <summary>True while the item is selected. Changes are then shown at once.</summary>
    protected bool isEdit { get; private set; }

    /// <summary>True if another item on the map excludes this one, which is then removed.</summary>
    protected bool isForbiddenPlace { get; private set; }

    /// <summary>The open map workshop; null in a battle.</summary>
    protected static MapDIYGameMode? Workshop => GameModeManager.IsValid ? GameModeManager.Instance.GetGameMode() as MapDIYGameMode : null;

    /// <summary>The item's values. The inspector changes them directly.</summary>
    public abstract DIYMapItemComponentJson GetJson();

    /// <summary>Updates the values from the scene.</summary>
    public virtual void SerializeProperty() => SerializeTransform(GetJson());

    /// <summary>Additional commands for this item: name, text key and action.</summary>
    public virtual IReadOnlyList<(string Name, string TextKey, Action Run)> Actions => [];

    public IReadOnlyList<string> ReflectMethods() => [.. Actions.Select(static action => action.Name)];
    public IReadOnlyList<string> ReflectMethodDisplayNames() => [.. Actions.Select(static action => LocalizationManager.Get(action.TextKey))];
    public void InvokeMethod(int index) => Actions[index].Run();

    /// <summary>Applies changed values to the scene.</summary>
    public void ApplyJson()
    {
        ApplyTransform();
        OnMoved();
        OnJsonChanged();
    }

    /// <summary>Adapts the item to a new transform, which it can correct.</summary>
    public virtual void OnMoved() { }

    public virtual void OnSelect() => isEdit = true;

    public virtual void OnDeselect()
    {
        // Apply the last changes: the player may have changed a value and deselected the item within one frame.
        if (Object.ActiveInTree)
            OnFrame(0);
        isEdit = false;
    }

    /// <summary>The item's cost in the map's budget.</summary>
    internal virtual long GetCost() => SceneBudget.CostOfTree(Object);

    /// <summary>Whether the item is complete only after <see cref="AsyncLoadAsync"/>.</summary>
    public virtual bool IsLoadAsync() => false;

    public virtual Task AsyncLoadAsync() => Task.CompletedTask;

    public DIYMapBaseData GetData() => baseData;
    public string GetDisplayName() => baseData.GetDisplayName();
    public string GetItemGuid() => baseData.itemGUID;
    public string GetJsonType() => GetJson().GetType().FullName!;
    public Vector3 GetWorldBoundsCenter() => baseData.worldBoundsCenter;
    public Vector3 GetWorldBoundsSize() => baseData.worldBoundsSize;

    /// <summary>Called once, with the item's values.</summary>
    public void OnCreated(DIYMapItemComponentJson record, DIYMapBaseData definition, bool isRuntimeMode)
    {
        (baseData, runtimeMode) = (definition, isRuntimeMode);
        Bind(record);
        isForbiddenPlace = ForbiddenPlace();
        if (isForbiddenPlace)
        {
            // Deactivate the refused item at once, so that nothing finds it before it is destroyed.
            Object.Active = false;
            Object.Destroy();
            return;
        }

        BeforePlacing();
        ApplyTransform();
        if (!record.enableLOD || !isRuntimeMode)
        {
            foreach (LodGroup lods in Object.Get<DIYMapBaseReference>()?.lods ?? [])
                lods.ForcedLevel = 0;
        }

        FreezeBodies();
        OnPlaced();
    }

    /// <summary>Called when the whole map is loaded. In battle, physics then begins.</summary>
    public virtual void OnSceneLoaded()
    {
        if (!runtimeMode)
            return;

        foreach ((RigidBody body, bool wasKinematic) in _rigidBodies)
        {
            if (body.Exists())
                body.IsKinematic = wasKinematic;
        }
    }

    /// <summary>Stores the record as its specific type.</summary>
    protected abstract void Bind(DIYMapItemComponentJson record);

    /// <summary>Called before the item is placed. It can still change the position in its record.</summary>
    protected virtual void BeforePlacing() { }

    /// <summary>Called after the item was placed.</summary>
    protected virtual void OnPlaced() { }

    /// <summary>Applies changed values that are not part of the transform.</summary>
    protected virtual void OnJsonChanged() { }

    /// <summary>Adds a marker in the workshop, by which the item can be seen and picked.</summary>
    /// <returns>The box, or null in a battle.</returns>
    protected MeshRenderer? AddEditorPresence(Texture? icon)
    {
        if (runtimeMode)
            return null;

        MeshRenderer box = DIYMapDumpUtil.CreateDump(Transform);
        box.Object.Add<DIYMapComponentViewData>(view => view.itemComponent = this);
        DIYMapDumpUtil.CreateSceneIcon(Transform, icon);
        return box;
    }

    protected override void OnEnabled() => Workshop?.RegisterItem(this);
    protected override void OnDisabled() => Workshop?.UnregisterItem(this);

    private void ApplyTransform()
    {
        DIYMapItemComponentJson record = GetJson();
        Transform.SetPose(record.position.ToVector3(), Turn.Euler(record.eulerAngles.ToVector3()));
        Transform.LocalScale = record.localScale.ToVector3();
    }

    private void SerializeTransform(DIYMapItemComponentJson record)
    {
        record.position = new SerializeVector3(Transform.Position);
        record.eulerAngles = AnglesOf(record.eulerAngles);
        record.localScale = new SerializeVector3(Transform.LocalScale);
    }

    /// <summary>Keeps the stored angles if the rotation is unchanged. Computed anew, they would drift a little with every save.</summary>
    private SerializeVector3 AnglesOf(SerializeVector3 known)
    {
        const float decimals = 1000;
        if (Turn.IsSame(Transform.Rotation, Turn.Euler(known.ToVector3())))
            return known;

        Vector3 angles = Turn.Angles(Transform.Rotation) * decimals;
        return new SerializeVector3(new Vector3(MathF.Round(angles.X), MathF.Round(angles.Y), MathF.Round(angles.Z)) / decimals);
    }

    /// <summary>Freezes all bodies while the map is being loaded or edited.</summary>
    private void FreezeBodies()
    {
        foreach (RigidBody body in Object.Collect<RigidBody>(inactive: true))
        {
            _rigidBodies.Add((body, body.IsKinematic));
            body.IsKinematic = true;
        }
    }

    /// <summary>True if another item on the map excludes this one; the player is told so. Battles accept all items.</summary>
    private bool ForbiddenPlace()
    {
        if (Workshop is not { } workshop)
            return false;

        Type kind = GetType();
        if (ItemSingletonSet.Contains(kind) && workshop.RegisteredItems.Any(item => item != this && item.GetType() == kind))
        {
            GameDialog.Tell(LocalizationManager.Format("DIY_DuplicateSingleton", GetDisplayName()));
            return true;
        }

        foreach (Type excluded in ItemComponenntForbiddenMap.GetValueOrDefault(kind, []))
        {
            if (workshop.RegisteredItems.FirstOrDefault(item => item.GetType() == excluded) is not { } other)
                continue;

            GameDialog.Tell(LocalizationManager.Format("DIY_TypeConflict", GetDisplayName(), other.GetDisplayName()));
            return true;
        }

        return false;
    }
}

/// <summary>A map item with a specific type of values.</summary>
public abstract class DIYMapItemComponent<T> : DIYMapItemComponent where T : DIYMapItemComponentJson
{
    protected T Json { get; private set; } = null!;

    public override DIYMapItemComponentJson GetJson() => Json;

    protected override void Bind(DIYMapItemComponentJson record) => Json = (T)record;
}
