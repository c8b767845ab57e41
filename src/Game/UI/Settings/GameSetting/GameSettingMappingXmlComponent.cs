using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>Which key does what. A click on a key waits for another one; keys that do two things stand out.</summary>
public sealed class GameSettingMappingXmlComponent : GameSettingXmlComponent
{
    private const string CancelKey = "<Keyboard>/escape", GamePadGroup = "GamePad";
    private static readonly string[] KeyboardAndMouse = ["<Keyboard>/*", "<Mouse>/*"], GamePads = ["<Gamepad>/*"];

    /// <summary>What the parts of a composite are called, as in "↑ W".</summary>
    private static readonly Dictionary<string, string> RoleSigns = new()
    {
        ["up"] = "↑",
        ["down"] = "↓",
        ["left"] = "←",
        ["right"] = "→",
        ["negative"] = "−",
        ["positive"] = "+"
    };

    private bool _isListening;

    private static List<OverrideKey> ChosenKeys => CommonDataManager.Instance.GetControlSetting().overrideKeyList;

    protected override void AddRows(SettingRows rows)
    {
        GameControl keys = InputActionManager.Instance.gameControl;
        InputAction[] all = [.. GroundActions(keys.Ground), .. SharedActions(keys.VehicleBase)];
        foreach (IGrouping<string, InputAction> map in all.GroupBy(static action => action.Map!.Name))
        {
            rows.AddSection(map.Key);
            foreach (InputAction action in map)
                AddRow(rows, action, all);
        }

        Control reset = RootUI.GetTemplate("tpl-reset-keys")!.Clone();
        UDocUIUtil.FindElement<Button>(reset, "reset")!.Click += (_, _) =>
        {
            CommonDataManager.Instance.ResetBinding();
            Fill();
        };
        rows.Add(reset);
    }

    /// <summary>In the order in which a player looks for them.</summary>
    private static InputAction[] GroundActions(GameControl.GroundActions keys) =>
    [
        keys.Move, keys.HandBrake, keys.Gear, keys.MainGunFire, keys.MachineGun, keys.MainFireToggle, keys.NextAmmo, keys.ReloadMaga, keys.LockTurret, keys.LockTargetWithAssistance,
        keys.FireTarget, keys.GunElevation, keys.GunElevationReset, keys.AutoChangeFireAngle, keys.ToggleFireCross, keys.NextZoom, keys.ToggleCameraZoomType, keys.ToggleCamera,
        keys.ThermalVision, keys.XRay, keys.Action, keys.RepairKit, keys.MedKit, keys.FireExtinguisher, keys.AbandonVehicle
    ];

    private static InputAction[] SharedActions(GameControl.VehicleBaseActions keys) =>
    [
        keys.SelectFirst, keys.SelectSecond, keys.SelectThird, keys.SelectForth, keys.SelectFifth, keys.SelectSixth, keys.SelectSeventh, keys.SelectEighth,
        keys.SelectNinth, keys.UnlockMouse
    ];

    /// <summary>What has no key on the devices that are there has no row.</summary>
    private void AddRow(SettingRows rows, InputAction action, InputAction[] all)
    {
        int[] shown = [.. Enumerable.Range(0, action.Bindings.Count).Where(i => IsShown(action.Bindings[i]))];
        if (shown.Length == 0)
            return;

        Control row = RootUI.GetTemplate("tpl-key-row")!.Clone();
        UDocUIUtil.FindElement<TextBlock>(row, "label")!.Text = LocalizationManager.Get(action.Name);
        UDocUIUtil.FindElement<Panel>(row, "keys")!.Children.AddRange(shown.Select(i => MakeKey(action, i, all)));
        rows.Add(row);

        static bool IsShown(InputBinding binding) =>
            binding.Composite == CompositeKind.None && (!IsForGamePad(binding) || InputActionManager.Instance.IsGamePadConnected());
    }

    private Button MakeKey(InputAction action, int index, InputAction[] all)
    {
        InputBinding binding = action.Bindings[index];
        string name = binding.EffectivePath.Length > 0 ? SceneHost.Current.Service<InputDevices>().LabelOf(binding.EffectivePath) : "–";
        var key = (Button)RootUI.GetTemplate("tpl-key")!.Clone();
        key.Content = RoleSigns.TryGetValue(binding.Name, out string? sign) ? $"{sign} {name}" : name;
        key.Click += (_, _) => AskForKey(action, index).Forget("Choosing a key");

        string[] others = [.. all.Where(other => other != action && other.Bindings.Any(IsSameKey)).Select(static other => LocalizationManager.Get(other.Name))];
        key.Classes.Set("conflict", others.Length > 0);
        if (others.Length > 0)
            ToolTip.SetTip(key, string.Format(LocalizationManager.Get("KeyConflict"), string.Join(", ", others)));
        return key;

        bool IsSameKey(InputBinding other) =>
            other.EffectivePath.Length > 0 && other.EffectivePath.Equals(binding.EffectivePath, StringComparison.OrdinalIgnoreCase);
    }

    private async Task AskForKey(InputAction action, int index)
    {
        if (_isListening)
            return;

        _isListening = true;
        View.RebindText.Text = string.Format(LocalizationManager.Get("PressKeyFor"), LocalizationManager.Get(action.Name));
        View.RebindOverlay.IsVisible = true;
        try
        {
            string[] others = IsForGamePad(action.Bindings[index]) ? KeyboardAndMouse : GamePads;
            if (await SceneHost.Current.Service<InputActions>().ListenForControl(CancelKey, others, AliveToken) is { } chosen)
                Take(action, index, chosen);
        }
        finally
        {
            _isListening = false;
        }

        View.RebindOverlay.IsVisible = false;
        Fill();
    }

    private static void Take(InputAction action, int index, string path)
    {
        string id = action.Id.ToString();
        if (ChosenKeys.Find(key => key.actionId == id && key.bindId == index) is { } known)
            known.overridePath = path;
        else
            ChosenKeys.Add(new OverrideKey { actionId = id, bindId = index, overridePath = path });
        CommonDataManager.Instance.GetControlSetting().ApplyControl();
        CommonDataManager.Instance.SaveStorage();
    }

    private static bool IsForGamePad(InputBinding binding) => binding.Groups.Contains(GamePadGroup);
}
