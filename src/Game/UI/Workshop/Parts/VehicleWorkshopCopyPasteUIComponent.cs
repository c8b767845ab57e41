using Vantrel.Core.GameMode;
using Vantrel.Core.GameMode.VehicleDIY;

namespace Vantrel.Core.VehicleWorkshop;

/// <summary>Copies parts with all their children to other slots, moves them there, or deletes them.</summary>
public sealed class VehicleWorkshopCopyPasteUIComponent : VehicleWorkshopUIComponent, IUpdatable
{
    /// <summary>The copied parts as they were when copied, without their children.</summary>
    private readonly List<DIYUserDefined.Rule> _copiedRules = [];

    /// <summary>The copied parts with their children. Pasting works even if the originals were deleted, or another design was loaded.</summary>
    private readonly DIYUserDefined _copiedUserDefined = new();

    /// <summary>The originals of the copied parts, if they still exist.</summary>
    private List<DIYUserDefined.Rule> RemainingRules => [.. _copiedRules.Select(copied => gameMode.GetRule(copied.ruleGuid)).OfType<DIYUserDefined.Rule>()];

    /// <summary>
    /// Whether something inside a part is selected, such as a shell or a plate. Copying and deleting must then not affect the part itself.
    /// </summary>
    private bool IsSubObjectPicked => gameMode.CurPickedSubObject.Get() is not null;

    private bool IsEditingObjects => gameMode.CurEditType.Get() == EEditType.Object;

    public override void OnActivate()
    {
        view.CopyButton.Click += (_, _) => Copy();
        view.PasteButton.Click += (_, _) => Paste();
        view.CutButton.Click += (_, _) => Cut();
        view.CancelPickOpButton.Click += (_, _) => CancelPickOps();
        view.FocusPickButton.Click += (_, _) => gameMode.FocusPickedRule();
        view.DeletePickButton.Click += (_, _) => Delete();
        RefreshLayouts();
    }

    public override void AddListeners()
    {
        base.AddListeners();
        Listen(gameMode.CurEditType, (_, _) => RefreshLayouts());
        Listen(gameMode.OnPickedChanged, RefreshLayouts);
    }

    public override void BindL10n()
    {
        view.CopyPickLabel.Text = LocalizationManager.Get("Copy");
        view.PastePickLabel.Text = LocalizationManager.Get("Paste");
        view.CutPickLabel.Text = LocalizationManager.Get("Move");
        view.CancelPickLabel.Text = LocalizationManager.Get("Cancel");
        view.FocusPickLabel.Text = LocalizationManager.Get("Focus");
        view.DeletePickLabel.Text = LocalizationManager.Get("Delete");
    }

    public void Update(float dt)
    {
        MenuControl keys = InputActionManager.Instance.menuControl;
        if (!CanUseShortcuts)
            return;

        if (!keys.Menu.LeftCtrl.IsPressed)
        {
            if (keys.Workshop.Delete.WasPerformedThisFrame && view.DeletePickButton.IsEffectivelyVisible)
                Delete();
            return;
        }

        if (keys.Workshop.Copy.WasPerformedThisFrame && CanCopy())
            Copy();
        if (keys.Workshop.Paste.WasPerformedThisFrame && CanPaste())
            Paste();
        if (keys.Workshop.Cut.WasPerformedThisFrame && CanCut())
            Cut();
    }

    public bool CanCopy()
    {
        if (!IsEditingObjects || IsSubObjectPicked || gameMode.GetPickedRule() is not { } picked)
            return false;

        // While a slot is selected, no part is selected, and the picked part is the owner of the slot.
        return gameMode.SelectedRules.Count == 0 ? !IsHull(picked) : gameMode.SelectedRules.Any(static rule => !IsHull(rule));
    }

    public void Copy()
    {
        ForgetCopies();
        foreach (DIYUserDefined.Rule rule in gameMode.CurPickedSlot.Get() is { } slot
            ? gameMode.GetRules().Where(rule => rule.parentRuleGuid == slot.Rule.ruleGuid && rule.targetSlotIndex == slot.SlotIndex)
            : gameMode.GetMovableRoots())
        {
            _copiedUserDefined.rules.AddRange(gameMode.CurUserDefined.Get().GetNestedChildrenRules(isRootIncluded: true, rule.ruleGuid).Select(static part => part.GetDeepCopied()));
            _copiedRules.Add(_copiedUserDefined.rules[^1]);
        }

        RefreshLayouts();
        if (_copiedRules.Count > 0)
            GameDialog.ShowToast(LocalizationManager.Format("CopyRules", _copiedRules.Count));
    }

    public bool CanPaste() => IsEditingObjects && _copiedRules.Count > 0 && TryGetCurrentPicked(out _, out _);

    public void Paste()
    {
        if (CanPaste() && TryGetCurrentPicked(out string target, out int slotIndex))
            gameMode.ExecuteCommand(new VehicleDIYDuplicateCommand(_copiedUserDefined, _copiedRules, target, slotIndex), isReDo: false);
        CancelPickOps();
    }

    /// <summary>Whether the copied parts can be moved to the picked slot: not onto themselves or their own children.</summary>
    public bool CanCut() => CanPaste() && TryGetCurrentPicked(out string target, out _) && RemainingRules is { Count: > 0 } left &&
        left.TrueForAll(rule => !ContainsRule(gameMode.CurUserDefined.Get().GetNestedChildrenRules(isRootIncluded: true, rule.ruleGuid), target));

    /// <summary>Moves the copied parts to the picked slot.</summary>
    public void Cut()
    {
        if (CanCut() && TryGetCurrentPicked(out string target, out int slotIndex))
            gameMode.ExecuteCommand(new VehicleDIYCutCommand(RemainingRules, target, slotIndex), isReDo: false);
        CancelPickOps();
    }

    public bool CanCancel() => IsEditingObjects && _copiedRules.Count > 0;

    public void CancelPickOps()
    {
        ForgetCopies();
        RefreshLayouts();
    }

    /// <summary>Gets the picked slot, or the slot of the picked part. A hull has none.</summary>
    public bool TryGetCurrentPicked(out string ruleGuid, out int targetSlotIndex)
    {
        if (gameMode.CurPickedSlot.Get() is { } slot)
            (ruleGuid, targetSlotIndex) = (slot.Rule.ruleGuid, slot.SlotIndex);
        else if (gameMode.CurPickedRule.Get() is { } part)
            (ruleGuid, targetSlotIndex) = (part.Rule.parentRuleGuid, part.Rule.targetSlotIndex);
        else
            (ruleGuid, targetSlotIndex) = ("", 0);
        return ruleGuid.Length > 0;
    }

    public static bool IsHull(DIYUserDefined.Rule rule) => VehicleDIYGameMode.IsHull(rule);

    public static bool ContainsRule(IEnumerable<DIYUserDefined.Rule> rules, string ruleGuid) => rules.Any(rule => rule.ruleGuid == ruleGuid);

    private void ForgetCopies()
    {
        _copiedRules.Clear();
        _copiedUserDefined.rules.Clear();
    }

    private void RefreshLayouts()
    {
        bool canCopy = CanCopy(), canPaste = CanPaste(), canCut = CanCut(), canCancel = CanCancel();
        SetVisible(view.CopyButton, canCopy);
        SetVisible(view.PasteButton, canPaste);
        SetVisible(view.CutButton, canCut);
        SetVisible(view.CancelPickOpButton, canCancel);
        SetVisible(view.PickOpsBar, canCopy || canPaste || canCut || canCancel);
        SetVisible(view.PickActionsBar, IsEditingObjects && gameMode.CurPickedRule.Get() is not null);
        SetVisible(view.DeletePickButton, !IsSubObjectPicked);
    }

    private void Delete()
    {
        DIYUserDefined.Rule[] targets = [.. gameMode.GetTransformRoots()];
        if (targets.Length > 0)
        {
            GameDialog.Ask(LocalizationManager.Get("ConfirmDeleteItem"),
                () => gameMode.ExecuteCommand(new VehicleDIYDeleteCommand(gameMode.GetRules(), targets), isReDo: false), AliveToken);
        }
    }
}
