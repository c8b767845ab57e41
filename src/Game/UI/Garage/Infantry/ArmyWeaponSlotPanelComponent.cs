/*
 * Edits a weapon grip through the session of the game mode. Typed values and the reset pass
 * through Edit, drags through the gizmo half of this class, and both end in PushCommand, which
 * compares snapshots and records a command for undo. Command changes lead back to RefreshValues,
 * so the fields follow undo and redo. Update draws the markers and, outside a drag, puts the gizmo
 * on the handle and reads the shortcuts. Save writes the session's values to the override store
 * under the chosen scope.
 */
using Avalonia.Controls;
using Vantrel.Core.FPS;
using Handle = Vantrel.Core.FPS.EArmyWeaponSlotHandle;
using Scope = Vantrel.Core.FPS.EArmyWeaponSlotOverrideScope;

namespace Vantrel.Core;

/// <summary>Weapon grip editor: select a handle, drag it or type its values, undo, and save, copy or export the result.</summary>
public sealed partial class ArmyWeaponSlotPanelComponent : UIChildComponent<ArmyWeaponSlotPanelCtrl, ArmyWeaponSlotPanel_ViewBinding>, IUpdatable
{
    private const string SelectedClass = "g-selected", ExportFolder = "WeaponSlot";
    private const float FocusDistance = 1.2f;

    private ArmyWeaponSlotGameMode _mode = null!;
    private ArmyWeaponSlotMarkers _markers = null!;
    private MobileSceneChrome _chrome = null!;
    private List<WeaponInfo> _weapons = [];
    private Button[] _handleButtons = [];
    private Vector3FieldGroup _positionFields = null!, _rotationFields = null!;
    private Handle _activeHandle;
    /// <summary>
    /// Decides where Save stores the values; it has no influence on the editing itself.
    /// </summary>
    private Scope _scope;

    private static IDisplay Display => SceneHost.Current.Service<DisplayService>().Display;
    /// <summary>
    /// Read from the mode at each use, so no session is held here that the mode might have
    /// replaced.
    /// </summary>
    private ArmyWeaponSlotEditSession Session => _mode.Session;
    private FreeCamera? Flyer => _mode.FreeCamSystem?.CameraController;

    public override void OnActivate()
    {
        _mode = GameModeManager.Instance.GetGameMode<ArmyWeaponSlotGameMode>()!;
        // The lambda reads the active handle when a value changes, so the same three fields serve
        // whichever handle is selected.
        _positionFields = new(view.SlotPosXField, view.SlotPosYField, view.SlotPosZField) { onChanged = offset => Edit(() => Session.SetOffset(_activeHandle, offset)) };
        _rotationFields = new(view.SlotRotXField, view.SlotRotYField, view.SlotRotZField) { onChanged = degrees => Edit(() => Session.SetEuler(_activeHandle, degrees)) };
        // The order must match the values of the handle enum, because the index is cast to it.
        _handleButtons = [view.SlotRightHandButton, view.SlotRightElbowButton, view.SlotLeftHandButton, view.SlotLeftElbowButton, view.SlotWeaponButton];
        foreach ((int handle, Button button) in _handleButtons.Index())
            button.Click += (_, _) => SetActiveHandle((Handle)handle);

        view.SlotScopeCharacterButton.Click += (_, _) => SetScope(Scope.Character);
        view.SlotScopeUniversalButton.Click += (_, _) => SetScope(Scope.Universal);
        view.SlotUndoButton.Click += (_, _) => _mode.RollCommand();
        view.SlotRedoButton.Click += (_, _) => _mode.ReDoCommand();
        // The reset passes through Edit like a typed value, so it can be undone.
        view.SlotResetButton.Click += (_, _) => Edit(Session.ResetToData);
        view.SlotExitButton.Click += (_, _) => Exit();
        // These four need a weapon in the session; without one their clicks are ignored.
        WhileBound(view.SlotFocusButton, Focus);
        WhileBound(view.SlotCopyButton, Copy);
        WhileBound(view.SlotExportButton, Export);
        WhileBound(view.SlotSaveButton, Save);

        _weapons = [.. ArmyWeaponLoadoutManager.GetAvailableWeapons()];
        (view.SlotWeaponList.MakeRow, view.SlotWeaponList.BindRow) = (MakeWeaponItem, BindWeaponItem);
        view.SlotWeaponList.ShowRows(_weapons.Count);
        _markers = new ArmyWeaponSlotMarkers();
        _chrome = new MobileSceneChrome(view.root, view.SlotSceneView, UDocUIUtil.SharedTemplate("MobileCameraCluster").CloneInto(view.SlotMobileCameraCluster), view.SlotMobileModeToggle);
        _chrome.SetCamera(Flyer);
        _chrome.Init();
        // Must precede BindSoldier, which selects a handle and thereby reads the gizmo mode set
        // here.
        TakeGizmo();
        BindSoldier();
    }

    public override void BindL10n()
    {
        _chrome.BindL10n();
        RefreshSpaceLabel();
    }

    public override void AddListeners()
    {
        base.AddListeners();
        // Registered as a pair, so the attachment ends together with the other listeners.
        Listen(_chrome.Attach, _chrome.Detach);
        Listen(_positionFields.Attach, _positionFields.Detach);
        Listen(_rotationFields.Attach, _rotationFields.Detach);
        Listen(_mode.OnSoldierChanged, BindSoldier);
        Listen(_mode.OnCommandsChanged, RefreshValues);
    }

    public void Update(float dt)
    {
        _chrome.Tick();
        // Runs during a drag too, so the ball follows the handle being dragged.
        _markers.Show(Session, _activeHandle);
        // During a drag the gizmo leads: syncing would pull the transform back to the old pose,
        // and a shortcut could undo or switch the mode halfway.
        if (Gizmo.IsDragging)
            return;

        SyncHandle();
        ReadShortcuts();
    }

    public override void OnDeactivate()
    {
        ReleaseGizmo();
        _markers.Dispose();
        _chrome.Dispose();
        base.OnDeactivate();
    }

    private static void Toast(string text) => GameDialog.ShowToast(text);

    private void WhileBound(Button button, Action action) => button.Click += (_, _) =>
    {
        // Tested at the click, not when the handler is added, since the weapon can change while
        // the panel is open.
        if (Session.IsBound)
            action();
    };

    private void BindSoldier()
    {
        view.SlotWeaponNameLabel.Text = Session.WeaponName;
        // Selecting the same handle again refreshes its fields and buttons for the new weapon.
        SetActiveHandle(_activeHandle);
        // Starts with the universal scope only if that is the sole override. With both, or with
        // none, the character scope is chosen.
        SetScope(!HasOverride(Scope.Character) && HasOverride(Scope.Universal) ? Scope.Universal : Scope.Character);
        RefreshOverrideTags();
        view.SlotWeaponList.RefreshRows();
    }

    private void SetActiveHandle(Handle handle)
    {
        _activeHandle = handle;
        foreach ((int number, Button button) in _handleButtons.Index())
            button.Classes.Set(SelectedClass, number == (int)handle);
        UDocUIUtil.SetVisible(view.SlotRotationRow, ArmyWeaponSlotEditSession.HasRotation(handle));
        view.SlotRotateButton.IsEnabled = ArmyWeaponSlotEditSession.HasRotation(handle);
        // Passing the present mode looks idle, but it makes a rotating gizmo fall back to moving
        // if the new handle has no rotation, and updates the two mode buttons.
        SetGizmoMode(Gizmo.Mode);
        RefreshValues();
    }

    private void SetScope(Scope scope)
    {
        _scope = scope;
        view.SlotScopeCharacterButton.Classes.Set(SelectedClass, scope == Scope.Character);
        view.SlotScopeUniversalButton.Classes.Set(SelectedClass, scope == Scope.Universal);
    }

    private void RefreshValues()
    {
        // Setting the fields with notification would call Edit, which ends here again, and could
        // record a change nobody made.
        _positionFields.SetValueWithoutNotify(Session.GetOffset(_activeHandle));
        _rotationFields.SetValueWithoutNotify(Session.GetEuler(_activeHandle));
        view.SlotUndoButton.IsEnabled = _mode.GetCommands().ExecutedCommands.Count > 0;
        view.SlotRedoButton.IsEnabled = _mode.GetCommands().RolledCommands.Count > 0;
    }

    private bool HasOverride(Scope scope) => Session.IsBound && ArmyWeaponSlotOverrideManager.Has(Session.WeaponGuid, Session.CharacterGuid, scope);

    private void RefreshOverrideTags()
    {
        UDocUIUtil.SetVisible(view.SlotOverrideCharacterTag, HasOverride(Scope.Character));
        UDocUIUtil.SetVisible(view.SlotOverrideUniversalTag, HasOverride(Scope.Universal));
    }

    /// <summary>Applies a change, shows it on the soldier, and records it for undo unless it had no effect.</summary>
    private void Edit(Action change)
    {
        if (!Session.IsBound)
            return;

        ArmyWeaponSlotSnapshot before = Session.Snapshot();
        change();

        // Revert values that are too large (IsFinite tests their squares): they would tear the model apart, and could not be loaded again.
        if (!Session.Snapshot().IsFinite)
            before.ApplyTo(Session.Config);
        // Also needed after a revert, so that the soldier shows the restored values.
        Session.Apply();
        PushCommand(before);
    }

    /// <summary>
    /// Compares with the session as it is now, so the change must already be made. A click without
    /// effect, or a reverted edit, adds nothing to the undo list. The fields are refreshed in
    /// either case, which replaces a rejected input with the value in force.
    /// </summary>
    private void PushCommand(ArmyWeaponSlotSnapshot before)
    {
        if (Session.IsBound && !before.Equals(Session.Snapshot()))
            _mode.ExecuteCommand(new ArmyWeaponSlotEditCommand(before, Session.Snapshot()));
        RefreshValues();
    }

    private Control MakeWeaponItem()
    {
        Control row = RootUI.GetTemplate("tpl-slot-weapon-item")!.Clone();
        // The index is looked up at the click, as a row can be bound to another weapon after it
        // was made.
        UDocUIUtil.OnClick(row, () => OnWeaponClicked(_weapons[(int)row.Tag!]));
        return row;
    }

    private void BindWeaponItem(Control row, int index)
    {
        row.Tag = index;
        row.Classes.Set(SelectedClass, IsCurrent(_weapons[index]));
        row.Part<TextBlock>("item-name").Text = _weapons[index].GetDisplayName();
    }

    private bool IsCurrent(WeaponInfo weapon) => weapon.GetLoadGUID() == _mode.GetCurrentWeaponInfo()?.GetLoadGUID();

    private void OnWeaponClicked(WeaponInfo weapon)
    {
        // Ignored while a soldier is loading, and for the weapon already held. Load runs only as
        // the callback of the confirmation.
        if (!_mode.IsLoadingSoldier && !IsCurrent(weapon))
            GameModeManager.Instance.ReplaceWithConfirmation(LocalizationManager.Format("TakeWeaponConfirm", weapon.GetDisplayName()), () => Load(weapon));
    }

    private void Load(WeaponInfo weapon)
    {
        _mode.LoadWeapon(weapon);
        // Called at once in addition to the soldier event, so the name and the highlight don't
        // wait for it.
        BindSoldier();
    }

    private void Exit()
    {
        if (Session.IsSaved)
            GameModeManager.Instance.ExitGameMode();
        else
            GameModeManager.Instance.TryExitGameMode();
    }

    private void Focus()
    {
        // The shortcut calls this without the check that the button has, so a missing pose or
        // camera must be caught here.
        if (Flyer is not { } camera || !Session.TryGetHandlePose(_activeHandle, out Vector3 position, out _))
            return;

        camera.MoveTo(position);
        camera.SetDistance(FocusDistance);
    }

    private void Copy()
    {
        // The same text that Export writes to its file.
        Display.Clipboard = Session.ToDeltaJson();
        Toast(LocalizationManager.Get("CopiedToClipboard"));
    }

    /// <summary>Stores the values, unless they equal the weapon's own: a stored copy would hide changes in the weapon's next version.</summary>
    private void Save()
    {
        bool isShipped = Session.Snapshot().Equals(Session.ShippedSnapshot());
        if (isShipped)
            ArmyWeaponSlotOverrideManager.Clear(Session.WeaponGuid, Session.CharacterGuid, _scope);
        else
            ArmyWeaponSlotOverrideManager.Set(Session.WeaponGuid, Session.CharacterGuid, _scope, Session.Snapshot());

        // The universal setting also replaces this character's own. Other characters keep theirs.
        if (_scope == Scope.Universal)
            ArmyWeaponSlotOverrideManager.Clear(Session.WeaponGuid, Session.CharacterGuid, Scope.Character);
        // Comes after the store is written, so an exception there does not leave the session noted
        // as saved.
        Session.NoteSaved();
        Toast(isShipped ? LocalizationManager.Get("WeaponSlotOverrideCleared") : LocalizationManager.Get("WeaponSlotOverrideSaved"));
        RefreshOverrideTags();
    }

    private void Export()
    {
        string name = IOHelper.ReplaceInvalidFileNameChars(Session.WeaponName);
        try
        {
            DirectoryInfo folder = Directory.CreateDirectory(Path.Combine(GamePaths.User, ExportFolder));
            // A weapon named "A/B" first loses its invalid character. An empty name gives
            // "weapon-slot.json". An existing file of the same name is overwritten.
            string file = Path.Combine(folder.FullName, $"{(name.Length > 0 ? name : "weapon")}-slot.json");
            File.WriteAllText(file, Session.ToDeltaJson());
            // On mobile no folder is opened, and the toast with the path is the only hint.
            if (!GameDataManager.isMobile)
                Display.OpenFolder(folder);
            Toast(LocalizationManager.Format("FileSavedPath", file));
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            // Only file and access errors end up here, with a log entry and a toast; others pass
            // through.
            GameLog.Error(LogModule.System, $"Weapon slot export failed: {e.Message}");
            Toast(LocalizationManager.Get("Error"));
        }
    }
}
