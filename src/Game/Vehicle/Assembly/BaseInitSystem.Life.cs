using System.Diagnostics.CodeAnalysis;
using Vantrel.Core.AssetSystem;
using Vantrel.Core.Utils;

namespace Vantrel.Core;

// Life cycle: creation, assembly, arrival and end.
public abstract partial class BaseInitSystem
{
    /// <summary>Allocated ids of the units that still exist.</summary>
    private static readonly HashSet<long> UsedIds = [];
    private static long _nextId;

    private long? _id;
    private bool _isAssemblyStarted;
    private SceneBudget? _budget;

    /// <summary>The current step of the assembly, for the message if it fails.</summary>
    protected string AssemblyStep { get; set; } = "start";

    /// <summary>
    /// Restarts the count of ids. Call at the start of a battle. Within a battle, no id is reused
    /// while unused ones are left, since replays identify units and shells by their ids.
    /// </summary>
    [NotForLua]
    public static void ResetIds() => _nextId = 0;

    [NotForLua]
    public static void CleanAllVehicles()
    {
        foreach (BaseInitSystem unit in Scene.Collect<BaseInitSystem>(inactive: true))
            unit.ManualDestroy();
        Identity.ClearGlobalLists();
    }

    /// <summary>Starts to build the unit. A second call does nothing.</summary>
    [NotForLua]
    public void StartAssembly()
    {
        if (_isAssemblyStarted)
            return;

        _isAssemblyStarted = true;
        RunAssemblyAsync(Object.Token).Forget("Assembly");
    }

    /// <summary>Removes the unit from the scene, alive or dead.</summary>
    public void ManualDestroy()
    {
        if (!this.Exists())
            return;

        PreManualDestroy();
        SceneNodeManager.ObjectDestroy(Object);
    }

    public async Task AsyncManualDestroy(int seconds)
    {
        await Frame.Delay(seconds, Object.Token);
        ManualDestroy();
    }

    /// <summary>Called just before ManualDestroy removes the unit.</summary>
    public virtual void PreManualDestroy() { }

    /// <summary>Gives the unit the buffs that it starts with, and removes all others.</summary>
    public virtual void RefreshInitialBuffs()
    {
        if (VehicleBuffContainer is not { } container)
            return;

        container.RemoveAllBuffs();
        foreach (EquipmentBuffData? equipment in equipmentBuffDataList)
            AddBuffs(equipment?.buffRefs ?? []);
        if (IsLocalPlayer() && GameDataManager.OfflineMode.Get())
            GodModeUtil.ActivateGodMode(this);
    }

    public bool TryGetGameComponent<T>([NotNullWhen(true)] out T? component) where T : class
    {
        component = Entity?.Get<T>();
        return component is not null;
    }

    protected static void PossessOrSpawnDefault(IPawn pawn, bool isPlayer)
    {
        if (isPlayer)
            LocalPlayerController.GetOrCreate()?.Possess(pawn);
        else
            pawn.SpawnDefaultController();
    }

    protected abstract Task AssembleAsync(CancellationToken token);

    /// <summary>Creates the entity with the components of every unit. They are not active yet.</summary>
    protected void InitEntity(Transform root)
    {
        Entity = GameWorldRunner.World!.CreateEntity(root);
        VehicleBuffContainer = Entity.Add<BuffContainer, BuffContainerConfig>(new() { BuffReceiver = this });
        Entity.Add<InitSystemBoundsGuard, InitSystemBoundsGuardConfig>(new() { System = this, HasKillFloor = HasKillFloor });
        Entity.Add<VehicleCamoManager, VehicleCamoManagerConfig>(new() { Vehicle = this });
    }

    protected void ActivateEntity() => Entity?.Activate();

    protected void DestroyEntity()
    {
        if (Entity is null)
            return;

        GameWorldRunner.World?.DestroyEntity(Entity);
        Entity = null;
    }

    protected void SetIdentityOwner(Identity? identity, int hp) =>
        identity?.SetOwnerInfo(PlayerName, VehicleInfo?.GetDisplayName() ?? "", hp);

    /// <summary>Last step of the assembly: announces the unit.</summary>
    protected async Task AnnounceLoadedAsync(CancellationToken token)
    {
        // Close the unit's budget first: the work of listeners does not count towards it.
        _budget!.Close();
        OnVehiclePreLoaded.Invoke();
        await Frame.Next(token);

        // If the unit was removed in this frame, it must not be announced as ready.
        token.ThrowIfCancellationRequested();
        if (Object.IsPendingDestroy)
            return;

        OnVehicleLoaded.Invoke();
        GameEventManager.OnNewVehicleSpawned.Invoke(this);
        GameAPI.DispatchOnVehicleLoadedEvent(this);
    }

    protected void AddBuffs(IEnumerable<SerializableBuffCasterRef> references)
    {
        foreach (SerializableBuffCasterRef reference in references)
        {
            if (reference.TryGetInstance(out SerializableBuffCaster? buff))
                VehicleBuffContainer!.AddBuff(buff);
        }
    }

    protected override void OnCreated()
    {
        if (GameDataManager.OfflineMode.Get())
            AllocateId();

        // Add these listeners first: they update the unit's state, which other listeners use.
        OnVehicleDestroyed.AddListener(HandleOnVehicleDestroyed);
        OnVehicleLoaded.AddListener(HandleOnVehicleLoaded);
    }

    protected override void OnRemoved()
    {
        if (_id is { } number)
            UsedIds.Remove(number);
        if (MainPlayer == this)
            MainPlayer = null;
        if (GameRoot.IsQuitting)
        {
            IsDestroyed = true;
            return;
        }

        basePawn?.OnVehicleSceneNodeRemoved();
        OnVehicleDestroyed.RemoveListener(HandleOnVehicleDestroyed);
        OnVehicleLoaded.RemoveListener(HandleOnVehicleLoaded);
        if (!IsLoaded)
            _onVehicleFailed?.Invoke();
        OnSceneNodeDestroyed.Invoke();
        GameEventManager.OnNewVehicleRemoved.Invoke(this);
        GameAPI.DispatchOnVehicleSceneNodeDestroyedEvent(this);
        DestroyEntity();
        AssetShaderManager.DestroyOwnedMaterials(_ownedMaterials);
        VehicleBuffContainer = null;
        ModuleManager = null;
        IsDestroyed = true;
        ReleaseFromScripts();
    }

    private void ReleaseFromScripts()
    {
        _onVehiclePreLoaded?.RemoveScripts();
        _onVehicleLoaded?.RemoveScripts();
        _onVehicleDestroyed?.RemoveScripts();
        _onSceneNodeDestroyed?.RemoveScripts();
        _onDamagedInternalModule?.RemoveScripts();
        LuaHost.Forget(this);
    }

    private async Task RunAssemblyAsync(CancellationToken token)
    {
        // This vehicle has already exceeded the budget once, so do not build it again.
        if (VehicleInfo is { isTooMuch: true })
        {
            ManualDestroy();
            return;
        }

        using SceneBudget budget = _budget = new SceneBudget(SceneBudgets.Unit);
        try
        {
            await AssembleAsync(token);
        }
        catch (OperationCanceledException) when (token.IsCancellationRequested || GameRoot.IsQuitting)
        {
            // Nothing to do: the unit was removed before it was ready, or the game is quitting.
        }
        catch (BudgetExceededException) when (VehicleInfo is { } info)
        {
            budget.Dispose();
            info.isTooMuch = true;
            SceneBudgets.ReportExceeded(info.GetDisplayName());
            ManualDestroy();
        }
        catch (Exception e)
        {
            // Do not leave half a unit. Callers that wait for it are notified of its removal.
            GameLog.Error(LogModule.Vehicle, $"Failed to put together '{VehicleName}' ({AssemblyStep}):", e);
            ManualDestroy();
        }
    }

    private void AllocateId()
    {
        long number = GameModeManager.HasActiveGameMode ? _nextId : 0;
        while (!UsedIds.Add(number))
            number = number < BulletUIDUtil.LastVehicle ? number + 1 : 0;
        _nextId = number < BulletUIDUtil.LastVehicle ? number + 1 : 0;
        _id = _playerID = number;
        PlayerName = IsLocalPlayer(InstanceNetType) ? CommonDataManager.Instance.GetNickName() : $"BOT-{number + 1}";
    }

    private void HandleOnVehicleLoaded()
    {
        IsLoaded = true;

        // Show the player's own unit and the one in the garage in full detail, if the model supports it.
        if (IsLocalPlayer() || InstanceNetType == InstanceNetType.Garage)
            Object.Collect<BaseLODComponent>().ForEach(static detail => detail.ForceLOD0());
        RefreshInitialBuffs();
        ApplyChosenSkin();
    }

    private void HandleOnVehicleDestroyed() => IsDestroyed = true;

    /// <summary>Attaches scripts to the unit. Each gets the unit as "vehicle".</summary>
    private protected void AttachLuaBehaviors(IEnumerable<InstanceLuaBehaviorConfig> behaviors)
    {
        foreach (InstanceLuaBehaviorConfig behavior in behaviors)
            behavior.AttachToEntity(Entity!)?.SetProperty("vehicle", this);
    }

    /// <summary>Attaches scripts to a part of the unit. Each also gets the part, under the given name.</summary>
    private protected void AttachLuaBehaviors<T>(IEnumerable<InstanceLuaBehaviorConfig> behaviors, string name, T part)
    {
        foreach (InstanceLuaBehaviorConfig config in behaviors)
        {
            if (config.AttachToEntity(Entity!) is not { } behavior)
                continue;
            behavior.SetProperty("vehicle", this);
            behavior.SetProperty(name, part);
        }
    }
}
