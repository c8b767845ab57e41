namespace Vantrel.Core.GameMode;

// The design, and the vehicle that is built from it.
public sealed partial class VehicleDIYGameMode
{
    /// <summary>Minimum time between two rebuilds while a value is dragged, in seconds.</summary>
    private const float DragRebuildInterval = 0.1f;

    private Dictionary<string, DIYRuntimeBindingData> _bindingMap = [];
    private SceneObject? _vehicle;
    private bool _isDirty;
    private float _lastRebuild = float.MinValue;

    /// <summary>Raised with the GUID of the part.</summary>
    public StableEvent<string> OnRuleAdded { get; } = new();
    public StableEvent<string> OnRuleRemoved { get; } = new();
    public StableEvent<string> OnRuleReparent { get; } = new();

    /// <summary>
    /// Raised after each rebuild, also a failed one, and when a test drive removes the vehicle. The argument is true if the rebuild was
    /// incremental.
    /// </summary>
    public StableEvent<bool> OnBindingChanged { get; } = new();

    /// <summary>The design that is being edited.</summary>
    public PropValue<DIYUserDefined> CurUserDefined { get; } = new(new DIYUserDefined());

    public PropValue<bool> isApplyingRuleChanges { get; } = new();

    /// <summary>True during a rebuild that is not incremental.</summary>
    public PropValue<bool> isFullRebuilding { get; } = new();

    /// <summary>The parts of the vehicle as they stand in the scene.</summary>
    public DIYRuntimeBindingData[] bindings { get; private set; } = [];

    /// <summary>All parts of the design. This is the design's own list, not a copy.</summary>
    public List<DIYUserDefined.Rule> GetRules() => CurUserDefined.Get().rules;

    public DIYUserDefined.Rule? GetRule(string? ruleGuid) => string.IsNullOrEmpty(ruleGuid) ? null : GetRules().Find(rule => rule.ruleGuid == ruleGuid);

    /// <summary>The assembled part of a rule; null if there is none.</summary>
    public DIYRuntimeBindingData? GetBinding(string ruleGuid) => _bindingMap.GetValueOrDefault(ruleGuid);

    public void ReparentRule(DIYUserDefined.Rule rule, string parentGuid, int slotIndex)
    {
        (rule.parentRuleGuid, rule.targetSlotIndex) = (parentGuid, slotIndex);
        OnRuleReparent.Invoke(rule.ruleGuid);
    }

    public Task AsyncAddRule(DIYUserDefined.Rule rule) => AsyncAddRules([rule]);

    /// <summary>Adds parts after the running rebuild has ended. Does not start another rebuild.</summary>
    public async Task AsyncAddRules(IReadOnlyList<DIYUserDefined.Rule> rules)
    {
        await WaitForRebuild();
        GetRules().AddRange(rules);
        foreach (DIYUserDefined.Rule rule in rules)
            OnRuleAdded.Invoke(rule.ruleGuid);
    }

    /// <summary>Removes a part after the running rebuild has ended. Does not start another rebuild.</summary>
    public async Task AsyncRemoveRule(string ruleGuid)
    {
        await WaitForRebuild();
        if (GetRule(ruleGuid) is { } rule)
            GetRules().Remove(rule);
        OnRuleRemoved.Invoke(ruleGuid);
        Unpick(ruleGuid);
    }

    /// <summary>Requests an incremental rebuild of the vehicle.</summary>
    public void SetDirty() => _isDirty = true;

    /// <summary>Requests rebuilds at a limited rate, for values that change continuously during a drag.</summary>
    public void SetDirtyThrottled()
    {
        if (GameTime.RealNow - _lastRebuild >= DragRebuildInterval)
            SetDirty();
    }

    /// <summary>Rebuilds the vehicle from the design, after all other rebuilds have ended.</summary>
    /// <param name="isIncrement">Reuses the existing parts.</param>
    public async Task AsyncApplyRuleChanges(bool isIncrement)
    {
        await WaitForRebuild();

        // End the modelling of a mesh, since a full rebuild replaces that mesh.
        if (!isIncrement)
            EditObject();
        isFullRebuilding.Set(!isIncrement);
        isApplyingRuleChanges.Set(true);
        try
        {
            await BuildVehicle(isIncrement);
        }
        catch (Exception e) when (e is not OperationCanceledException)
        {
            GameLog.Error(LogModule.GameMode, "Failed to apply rule changes due to", e);
        }
        finally
        {
            isFullRebuilding.Set(false);
            isApplyingRuleChanges.Set(false);
        }

        if (!IsRunning)
            return;

        RaiseBindingChanged(isIncrement);
    }

    /// <summary>Opens another design, without saving the old one. The design is not copied, so edits change the given object.</summary>
    public async Task AsyncLoadNewUserDefined(DIYUserDefined userDefined)
    {
        if (FindMissing(userDefined) is { } missing)
        {
            GameDialog.Tell(LocalizationManager.Format("DIYItemNotInstalled", missing.Name, missing.RuleGuid));
            return;
        }

        // Allow a design that exceeded the budget for battles: in the workshop, the player can reduce it.
        userDefined.isTooMuch = false;
        if (DesignValidator.ReportIfInvalid(userDefined))
            return;

        // Let running edits end first, since they belong to the old design.
        await WaitForEdits();
        ClearPick();
        EditObject();
        CurUserDefined.Set(userDefined);
        await AsyncApplyRuleChanges(isIncrement: false);
        _objectCommands.Clear();
        OnCommandsChanged.Invoke();
    }

    /// <summary>The first part that is not installed; null if all are.</summary>
    private static (string Name, string RuleGuid)? FindMissing(DIYUserDefined design) =>
        design.rules.Find(static rule => !DIYDataManager.Instance.HasGuid(rule.itemGuid)) is { } missing
            ? (design.extraInfos.Find(info => info.itemGuid == missing.itemGuid)?.itemName ?? missing.itemGuid, missing.ruleGuid) : null;

    private void RaiseBindingChanged(bool isIncrement)
    {
        RefreshGizmoEnabled();
        OnBindingChanged.Invoke(isIncrement);
    }

    private void RebuildIfDirty()
    {
        if (!_isDirty || isApplyingRuleChanges.Get() || CurTestDrive.Get())
            return;

        _isDirty = false;
        _lastRebuild = GameTime.RealNow;
        AsyncApplyRuleChanges(isIncrement: true).Forget("Building a vehicle anew");
    }

    /// <summary>Waits until no rebuild is running. When one has ended, another caller may already have started the next.</summary>
    private async Task WaitForRebuild()
    {
        while (isApplyingRuleChanges.Get())
            await Frame.Next();
    }

    private async Task BuildVehicle(bool isIncrement)
    {
        if (!isIncrement || GetRules().Count == 0)
            ClearVehicle();
        if (GetRules().Count == 0 || CurTestDrive.Get())
            return;

        DIYVehicle? vehicle = await DIYCreateVehicleUtil.AsyncCreateVehicle(CurUserDefined.Get(), bindings.Length > 0 ? bindings : null, isBindComponents: false, isAsyncNextframe: false);
        if (vehicle is null)
            return;

        // The player may have left the workshop during the assembly.
        if (!IsRunning)
        {
            SceneNodeManager.ObjectDestroy(vehicle.Instance);
            return;
        }

        _vehicle = vehicle.Instance;
        _vehicle.Transform.SetPose(_startPosition, _startRotation);
        bindings = vehicle.Bindings;
        _bindingMap = bindings.ToDictionary(static binding => binding.rule.ruleGuid);
    }

    private void ClearVehicle()
    {
        if (_vehicle is { IsGone: false })
            SceneNodeManager.ObjectDestroy(_vehicle);
        (_vehicle, bindings, _bindingMap) = (null, [], []);
    }
}
