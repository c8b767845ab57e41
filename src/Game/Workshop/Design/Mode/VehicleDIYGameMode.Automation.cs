/*
 * Lets tools edit, load, save, focus and undo in the workshop, and reports each outcome as a
 * WorkshopOpResult. An editing call first checks its input and returns a failure before anything
 * changes, then calls EditObject, runs an undoable command through ExecuteCommand and waits for
 * the vehicle. Value changes take another path: the rule is changed directly between creating a
 * VehicleDIYParameterCommand and passing it to ExecuteAndApplyAsync. Loading replaces the whole
 * design and uses no command.
 */
using System.Text.Json;
using Vantrel.Core.GameMode.VehicleDIY;

namespace Vantrel.Core.GameMode;

// The workshop's functions for automation tools. Those that change the vehicle wait for its rebuild.
public sealed partial class VehicleDIYGameMode
{
    /// <summary>
    /// Limits the list of saved names in the failure message of LoadVehicleAsync.
    /// </summary>
    private const int MaxNamesShown = 30;

    public async Task<WorkshopOpResult> EquipAsync(string itemGuid, string parentRuleGuid, int slotIndex, bool isMain, CancellationToken cancellation = default)
    {
        // The check may replace the parent: by the hull if none was given, or by an empty string
        // if the part is itself a hull. The command below must use the changed value.
        if (FindEquipFault(itemGuid, ref parentRuleGuid, slotIndex) is { } fault)
            return WorkshopOpResult.Fail(fault);

        EditObject();
        var command = new VehicleDIYEquipCommand(itemGuid, parentRuleGuid, slotIndex, isMain);
        // The GUID is made together with the command, so it is known before the part is in the
        // design and can be waited for.
        string added = command.RuleGuid;
        ExecuteCommand(command, isReDo: false);
        // The answer is read from the state after the wait. Without the rule it is a failure; a
        // rule that has no binding yet still counts as success, with built=False.
        await WorkshopWait.Until(() => GetBinding(added) is not null && !IsBusy, WorkshopWait.VehicleSeconds, cancellation);
        return GetRule(added) is null
            ? WorkshopOpResult.Fail("equip timed out (rule was never added).")
            : WorkshopOpResult.Success($"ok ruleGuid={added} built={GetBinding(added) is not null} rules={GetRules().Count}", 1);
    }

    public async Task<WorkshopOpResult> RemovePartAsync(string ruleGuid, CancellationToken ct = default)
    {
        if (GetRule(ruleGuid) is not { } rule)
            return NotFound(ruleGuid);

        EditObject();
        // Counted before the command runs, since the descendants cannot be found afterwards. The
        // part itself is included: a turret with two guns gives 3.
        int removed = CurUserDefined.Get().GetNestedChildrenRules(isRootIncluded: true, ruleGuid).Count;
        ExecuteCommand(new VehicleDIYDeleteCommand(GetRules(), [rule]), isReDo: false);
        await WorkshopWait.Until(() => GetRule(ruleGuid) is null && !IsBusy, WorkshopWait.VehicleSeconds, ct);
        return WorkshopOpResult.Success($"ok removed={removed} rules={GetRules().Count}", 1);
    }

    public async Task<WorkshopOpResult> SetRuleTransformAsync(string ruleGuid, Vector3? pos, Vector3? euler, Vector3? scale, CancellationToken ct = default)
    {
        if (GetRule(ruleGuid) is not { } rule)
            return NotFound(ruleGuid);
        if (pos is null && euler is null && scale is null)
            return WorkshopOpResult.Fail("pass at least one of pos/euler/scale as 'x,y,z'.");
        // A missing vector counts as zero here, so a hull accepts pos or euler of 0,0,0 but no
        // other value.
        if (IsHull(rule) && ((pos ?? default) != default || (euler ?? default) != default))
            return WorkshopOpResult.Fail("the hull is where the vehicle is: it takes a scale, but neither pos nor euler.");

        EditObject();
        // The constructor copies the old values for undo, so it has to run before the assignments
        // below.
        var command = new VehicleDIYParameterCommand([rule]);
        rule.deltaPos = pos is { } place ? new SerializeVector3(place) : rule.deltaPos;
        rule.localEulerAngles = euler is { } turn ? new SerializeVector3(turn) : rule.localEulerAngles;
        rule.scaleSize = scale is { } size ? new SerializeVector3(size) : rule.scaleSize;
        await ExecuteAndApplyAsync(command);
        // Read after ExecuteAndApplyAsync has clamped the rule, so the numbers can differ from
        // those passed in.
        return WorkshopOpResult.Success($"ok ruleGuid={ruleGuid} deltaPos=({Numbers(rule.deltaPos)}) euler=({Numbers(rule.localEulerAngles)}) scale=({Numbers(rule.scaleSize)})", 1);
    }

    public async Task<WorkshopOpResult> SetRulePropertiesAsync(string ruleGuid, string json, CancellationToken ct = default)
    {
        if (GetRule(ruleGuid) is not { } rule)
            return NotFound(ruleGuid);
        if (string.IsNullOrEmpty(json))
            return WorkshopOpResult.Fail("pass parameter JSON via ?json= or the POST body. Get the current shape from /vehicle_props first.");
        // Yields default values if the part has none of its own, so that JSON can also be applied
        // to a part that was never adjusted.
        if (!TryMaterializeProperties(rule, out DIYUserCustomizeBaseProperty? current, out string error))
            return WorkshopOpResult.Fail(error);

        EditObject();
        var command = new VehicleDIYParameterCommand([rule]);
        try
        {
            // Change a copy, so that invalid JSON does not leave a partial change.
            DIYUserCustomizeBaseProperty changed = DIYDataManager.Instance.GetData(rule.itemGuid)!.CreateDefaultProperty();
            // The order decides which value wins: defaults first, then the part's current values,
            // then the caller's JSON. Filling in the current values last would undo the caller's
            // change.
            RecordJson.Designs.Fill(changed, RecordJson.Designs.Write(current));
            RecordJson.Designs.Fill(changed, json);
            changed.SetPropertyInfos();
            rule.SetCustomProperties(changed);
        }
        catch (BadDataException e)
        {
            // The rule has not been given the new properties at this point, and the command is
            // dropped without being executed, so undo gets no entry.
            return WorkshopOpResult.Fail("failed to apply property JSON: " + e.Message);
        }

        await ExecuteAndApplyAsync(command);
        return WorkshopOpResult.Success($"ok ruleGuid={ruleGuid} rebuilt", 1);
    }

    public async Task<WorkshopOpResult> StartNewVehicleAsync(CancellationToken ct = default)
    {
        await LoadUserDefinedAndWaitAsync(new DIYUserDefined(), ct);
        return WorkshopOpResult.Success("ok new vehicle");
    }

    public async Task<WorkshopOpResult> LoadVehicleAsync(string name, CancellationToken ct = default)
    {
        // IsValid is tested before Instance is used, here and for the list of names below.
        if (!UserDIYDataManager.IsValid || UserDIYDataManager.Instance.GetYamlVehicleInfo(name) is not { } saved)
        {
            string names = UserDIYDataManager.IsValid ? string.Join(", ", UserDIYDataManager.Instance.yamlVehicleInfos.Take(MaxNamesShown).Select(static info => info.GetDefinedName())) : "<none>";
            return WorkshopOpResult.Fail($"no saved vehicle named '{name}'. Saved: {names}");
        }

        if (await saved.AsyncGetUserDefined() is not { } design)
            return WorkshopOpResult.Fail("failed to parse the saved vehicle file.");

        // Checked before loading, so that a failure leaves the current vehicle in place. An item
        // that several parts use is reported once.
        string[] missing = [.. design.rules.Select(static rule => rule.itemGuid).Where(static part => !DIYDataManager.Instance.HasGuid(part)).Distinct()];
        if (missing.Length > 0)
            return WorkshopOpResult.Fail($"preset uses {missing.Length} missing part assets (mod not installed?): {string.Join(", ", missing)}");

        // The workshop edits a copy and not the object that the saved entry returned.
        await LoadUserDefinedAndWaitAsync(design.GetDeepCopied(), ct);
        return WorkshopOpResult.Success($"ok loaded '{CurUserDefined.Get().definedName}' rules={GetRules().Count}");
    }

    public async Task<WorkshopOpResult> SaveVehicleAsync(string name, bool overwrite, bool thumbnail, CancellationToken ct = default)
    {
        if (string.IsNullOrEmpty(name))
            return WorkshopOpResult.Fail("pass ?name= for the save.");
        // Hull and turret are required, while a missing gun only adds a warning to the success
        // message.
        if (FirstOf(DIYDataEnum.Hull) is null)
            return WorkshopOpResult.Fail("cannot save without a hull.");
        if (FirstOf(DIYDataEnum.Turret) is null)
            return WorkshopOpResult.Fail("cannot save without a turret.");
        // This is the only question about replacing a save, since SaveUserDefined is told below
        // not to ask for confirmation.
        if (!overwrite && UserDIYDataManager.IsValid && UserDIYDataManager.Instance.GetYamlVehicleInfo(name) is not null)
            return WorkshopOpResult.Fail($"'{name}' already exists. Pass overwrite=true to replace it.");

        bool hasGun = FirstOf(DIYDataEnum.Gun) is not null;
        return await SaveUserDefined(name, overwriteWithoutConfirm: true, thumbnail)
            ? WorkshopOpResult.Success($"ok saved '{name}'{(hasGun ? "" : " (warning: no gun on this vehicle)")}")
            : WorkshopOpResult.Fail("save failed (see /logs).");
    }

    public async Task<WorkshopOpResult> FocusRuleAsync(string ruleGuid, bool clear, CancellationToken ct = default)
    {
        // Clearing takes precedence, and ruleGuid is then not looked at.
        if (clear)
        {
            ClearPick();
            return WorkshopOpResult.Success("ok pick cleared");
        }

        if (GetRule(ruleGuid) is not { } rule)
            return NotFound(ruleGuid);

        // Falls back to picking the part directly by name and GUID if the hierarchy could not pick
        // it.
        if (!PickInHierarchy(ruleGuid))
            PickRule(GetRuleNameWithParent(rule), ruleGuid);
        await Frame.Next(ct);
        // Framing needs the built object. Without one the part stays picked, and the call still
        // succeeds.
        if (GetBinding(ruleGuid) is null)
            return WorkshopOpResult.Success("ok picked, but the part has no built instance to focus yet.");

        FocusPickedRule();
        return WorkshopOpResult.Success("ok focused " + ruleGuid);
    }

    /// <summary>
    /// The answer confirms the request only, and does not tell whether there was a command to undo.
    /// RedoAsync works the same way.
    /// </summary>
    public async Task<WorkshopOpResult> UndoAsync(CancellationToken ct = default)
    {
        RollCommand();
        await WaitForPendingEdits();
        return WorkshopOpResult.Success("ok undo requested");
    }

    public async Task<WorkshopOpResult> RedoAsync(CancellationToken ct = default)
    {
        ReDoCommand();
        await WaitForPendingEdits();
        return WorkshopOpResult.Success("ok redo requested");
    }

    /// <summary>The player's values of a part, or else its initial ones.</summary>
    public static bool TryMaterializeProperties(DIYUserDefined.Rule rule, [System.Diagnostics.CodeAnalysis.NotNullWhen(true)] out DIYUserCustomizeBaseProperty? properties, out string error)
    {
        error = "";
        if (DIYDataManager.Instance.GetData(rule.itemGuid) is not { } part)
        {
            properties = null;
            error = $"asset for itemGuid '{rule.itemGuid}' is missing.";
            return false;
        }

        if (!rule.GetCustomProperties(out properties))
        {
            // The defaults are only returned and not stored in the rule, so reading the properties
            // leaves the design unchanged.
            properties = part.CreateDefaultProperty();
            properties.SetPropertyInfos();
        }

        return true;
    }

    private static WorkshopOpResult NotFound(string ruleGuid) => WorkshopOpResult.Fail($"ruleGuid '{ruleGuid}' not found. See /vehicle_rules.");

    private static string Numbers(SerializeVector3 vector) => $"{vector.x},{vector.y},{vector.z}";

    /// <summary>
    /// The first match in list order, regardless of isMain. Parts whose data is missing match no
    /// kind.
    /// </summary>
    private DIYUserDefined.Rule? FirstOf(DIYDataEnum kind) => GetRules().Find(rule => DIYDataManager.Instance.GetData(rule.itemGuid)?.GetDataType() == kind);

    /// <summary>The reason why a part cannot be attached to a slot; null if it can. Without a given parent, the hull becomes the parent.</summary>
    private string? FindEquipFault(string itemGuid, ref string parentRuleGuid, int slotIndex)
    {
        if (DIYDataManager.Instance.GetData(itemGuid) is not { } part)
            return $"unknown itemGuid '{itemGuid}'. Use /vehicle_catalog to browse parts.";

        // A hull has no parent, so a given parent is discarded and the slot is not checked. It is
        // accepted only in an empty design.
        if (part.GetDataType() == DIYDataEnum.Hull)
        {
            parentRuleGuid = "";
            return GetRules().Count == 0 ? null : "vehicle already has parts; a hull can only be the first part. Call /vehicle_new first.";
        }

        if (GetRules().Count == 0)
            return "vehicle is empty; equip a hull first (/vehicle_catalog?type=hull).";
        if (string.IsNullOrEmpty(parentRuleGuid))
            parentRuleGuid = FirstOf(DIYDataEnum.Hull)?.ruleGuid ?? "";
        if (parentRuleGuid.Length == 0)
            return "no hull rule found to attach to; pass parentRuleGuid.";
        if (GetRule(parentRuleGuid) is not { } parent)
            return $"parentRuleGuid '{parentRuleGuid}' not found. See /vehicle_rules.";

        DIYBaseData? parentPart = DIYDataManager.Instance.GetData(parent.itemGuid);
        int slots = parentPart?.GetSlotInfos().Length ?? 0;
        // The cast turns a negative index into a huge one, so one comparison checks both ends:
        // with 4 slots, 0 to 3 pass, while 4 and -1 (4294967295) fail. Zero slots are handled
        // first, which also covers a parent whose data is missing.
        return slots == 0 ? $"parent part '{parentPart?.GetDisplayName()}' has no slots."
            : (uint)slotIndex >= slots ? $"slotIndex {slotIndex} out of range; parent has {slots} slots (0..{slots - 1})."
            : null;
    }

    /// <summary>Records a change of values that was already made, and rebuilds the vehicle.</summary>
    private async Task ExecuteAndApplyAsync(VehicleDIYParameterCommand command)
    {
        // Must come before ExecuteCommand: it clamps the rule and stores the new values, which
        // ChangesNothing and redo compare or apply.
        command.RefreshTargetProperties();
        ExecuteCommand(command, isReDo: false);
        // On its first run the command's OnExecute does nothing, as the rule already holds the
        // values, so the rebuild is requested here.
        await AsyncApplyRuleChanges(isIncrement: true);
    }

    private async Task WaitForPendingEdits()
    {
        // Edits made through RunEdit have to finish first. Undo and redo of a parameter command
        // only change values and do not call AsyncApplyRuleChanges themselves, so it is called
        // afterwards.
        await WaitForEdits();
        await AsyncApplyRuleChanges(isIncrement: true);
    }

    private async Task LoadUserDefinedAndWaitAsync(DIYUserDefined userDefined, CancellationToken ct)
    {
        Task loading = AsyncLoadNewUserDefined(userDefined);
        // Waits for completion through WorkshopWait, which receives the time limit and ct. The
        // load itself is not given ct.
        await WorkshopWait.Until(() => loading.IsCompleted, WorkshopWait.VehicleSeconds, ct);
    }
}
