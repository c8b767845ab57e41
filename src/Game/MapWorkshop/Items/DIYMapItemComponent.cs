using Vantrel.Core.GameMode;

namespace Vantrel.Core;

/// <summary>
/// Makes a thing of the scene a part of a map that a player has built. In the workshop it can be picked and changed; in a battle
/// it does what it is there for. One that was deleted waits switched off, in case the deletion is undone.
/// </summary>
public abstract class DIYMapItemComponent : SceneListener
{
    /// <summary>A map has one of each.</summary>
    private static readonly HashSet<Type> ItemSingletonSet =
        [typeof(DIYMapLightItemComponent), typeof(DIYMapFogItemComponent), typeof(DIYMapEnvironSkyItemComponent), typeof(DIYMapNavConfigItemComponent), typeof(DIYMapSubSceneComponent)];

    /// <summary>The dynamic sky brings its own light and fog.</summary>
    private static readonly Dictionary<Type, Type[]> ItemComponenntForbiddenMap = new()
    {
        [typeof(DIYMapLightItemComponent)] = [typeof(DIYMapEnvironSkyItemComponent)],
        [typeof(DIYMapFogItemComponent)] = [typeof(DIYMapEnvironSkyItemComponent)],
        [typeof(DIYMapEnvironSkyItemComponent)] = [typeof(DIYMapLightItemComponent), typeof(DIYMapFogItemComponent)]
    };

    /// <summary>Lists and designs have items in the order in which they were asked for. Their models come in any.</summary>
    public static readonly Comparer<DIYMapItemComponent> ByOrder = Comparer<DIYMapItemComponent>.Create(static (a, b) => (a.Order, a.Id).CompareTo((b.Order, b.Id)));

    private readonly List<(RigidBody Body, bool WasKinematic)> _rigidBodies = [];

    public DIYMapBaseData baseData { get; private set; } = null!;

    /// <summary>The design knows this copy by it.</summary>
    public string ruleGuid { get; set; } = "";

    /// <summary>See <see cref="ByOrder"/>.</summary>
    public int Order { get; internal set; }

    /// <summary>For a battle, not for the workshop.</summary>
    public bool runtimeMode { get; private set; }

    /// <summary>The player has it in his hand: what he changes shows at once.</summary>
    protected bool isEdit { get; private set; }

    /// <summary>Another one of its kind was there before, and this one goes.</summary>
    protected bool isForbiddenPlace { get; private set; }

    /// <summary>Null in a battle.</summary>
    protected static MapDIYGameMode? Workshop => GameModeManager.IsValid ? GameModeManager.Instance.GetGameMode() as MapDIYGameMode : null;

    /// <summary>Its values, as the inspector changes them.</summary>
    public abstract DIYMapItemComponentJson GetJson();

    /// <summary>Writes into the values what the scene knows better.</summary>
    public virtual void SerializeProperty() => SerializeTransform(GetJson());

    /// <summary>What can be done with it, and what players call that.</summary>
    public virtual IReadOnlyList<(string Name, string TextKey, Action Run)> Actions => [];

    public IReadOnlyList<string> ReflectMethods() => [.. Actions.Select(static action => action.Name)];
    public IReadOnlyList<string> ReflectMethodDisplayNames() => [.. Actions.Select(static action => LocalizationManager.Get(action.TextKey))];
    public void InvokeMethod(int index) => Actions[index].Run();

    /// <summary>Shows what somebody has changed in its values: its place, and whatever it does to the map.</summary>
    public void ApplyJson()
    {
        ApplyTransform();
        OnMoved();
        OnJsonChanged();
    }

    /// <summary>Whoever has moved, turned or scaled it says so here. It may take something back of that, and the map shows what follows from it.</summary>
    public virtual void OnMoved() { }

    public virtual void OnSelect() => isEdit = true;

    public virtual void OnDeselect()
    {
        // The player may have typed a value and gone on within the same frame.
        if (Object.ActiveInTree)
            OnFrame(0);
        isEdit = false;
    }

    /// <summary>What it takes of the map's allowance.</summary>
    internal virtual long GetCost() => SceneBudget.CostOfTree(Object);

    /// <summary>It is complete only after <see cref="AsyncLoadAsync"/>.</summary>
    public virtual bool IsLoadAsync() => false;

    public virtual Task AsyncLoadAsync() => Task.CompletedTask;

    public DIYMapBaseData GetData() => baseData;
    public string GetDisplayName() => baseData.GetDisplayName();
    public string GetItemGuid() => baseData.itemGUID;
    public string GetJsonType() => GetJson().GetType().FullName!;
    public Vector3 GetWorldBoundsCenter() => baseData.worldBoundsCenter;
    public Vector3 GetWorldBoundsSize() => baseData.worldBoundsSize;

    /// <summary>Called once, with the values from the design.</summary>
    public void OnCreated(DIYMapItemComponentJson record, DIYMapBaseData definition, bool isRuntimeMode)
    {
        (baseData, runtimeMode) = (definition, isRuntimeMode);
        Bind(record);
        isForbiddenPlace = ForbiddenPlace();
        if (isForbiddenPlace)
        {
            // Gone from the list at once: in this frame, nobody shall find it.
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

    /// <summary>The whole map stands. In a battle, what can fall may fall now.</summary>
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

    /// <summary>Keeps the record as its own kind.</summary>
    protected abstract void Bind(DIYMapItemComponentJson record);

    /// <summary>The last moment to change the place that the record names.</summary>
    protected virtual void BeforePlacing() { }

    /// <summary>It stands where it belongs.</summary>
    protected virtual void OnPlaced() { }

    /// <summary>The values are others, and the player has nothing in his hand that would show them.</summary>
    protected virtual void OnJsonChanged() { }

    /// <summary>Shows the workshop where it is, and lets it be picked there.</summary>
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

    /// <summary>Keeps the angles that were read if they say the same: worked out anew, they would drift a little at every save.</summary>
    private SerializeVector3 AnglesOf(SerializeVector3 known)
    {
        const float decimals = 1000;
        if (Turn.IsSame(Transform.Rotation, Turn.Euler(known.ToVector3())))
            return known;

        Vector3 angles = Turn.Angles(Transform.Rotation) * decimals;
        return new SerializeVector3(new Vector3(MathF.Round(angles.X), MathF.Round(angles.Y), MathF.Round(angles.Z)) / decimals);
    }

    /// <summary>Nothing falls while the map is being put together or edited.</summary>
    private void FreezeBodies()
    {
        foreach (RigidBody body in Object.Collect<RigidBody>(inactive: true))
        {
            _rigidBodies.Add((body, body.IsKinematic));
            body.IsKinematic = true;
        }
    }

    /// <summary>Tells the player if the map cannot have this one as well. Battles take what there is.</summary>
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

/// <summary>An item whose values are of one kind.</summary>
public abstract class DIYMapItemComponent<T> : DIYMapItemComponent where T : DIYMapItemComponentJson
{
    protected T Json { get; private set; } = null!;

    public override DIYMapItemComponentJson GetJson() => Json;

    protected override void Bind(DIYMapItemComponentJson record) => Json = (T)record;
}
