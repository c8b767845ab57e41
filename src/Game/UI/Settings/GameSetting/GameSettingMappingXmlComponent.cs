using Avalonia.Controls;
using Avalonia.VisualTree;

namespace Vantrel.Core;

/// <summary>Settings page for key bindings. A click on a binding waits for a new key; conflicts are highlighted.</summary>
public sealed class GameSettingMappingXmlComponent : GameSettingXmlComponent
{
    private const string CancelKey = "<Keyboard>/escape", MenuButton = "<Gamepad>/start", GamePadGroup = "GamePad", Wheel = "<Mouse>/scroll/";
    private static readonly string[] KeyboardAndMouse = ["<Keyboard>/*", "<Mouse>/*"], GamePads = ["<Gamepad>/*"];

    /// <summary>Signs for the parts of a composite, as in "↑ W".</summary>
    private static readonly Dictionary<string, string> RoleSigns = new()
    {
        ["up"] = "↑",
        ["down"] = "↓",
        ["left"] = "←",
        ["right"] = "→",
        ["negative"] = "−",
        ["positive"] = "+"
    };

    /// <summary>Actions with a binding but no function.</summary>
    private static readonly HashSet<string> UnusedActions =
    [
        "Aviation/MainFire", "Aviation/CameraRestore", "Aviation/FreeOrbit", "VehicleBase/F3"
    ];

    /// <summary>Ends the wait for a key; null while there is none.</summary>
    private CancellationTokenSource? _listening;

    protected override Panel Content => view.MappingContent;

    private static List<OverrideKey> ChosenKeys => CommonDataManager.Instance.GetControlSetting().overrideKeyList;

    /// <summary>Functional actions, grouped by the situation in which they are active. Bindings conflict only within a group.</summary>
    internal static InputAction[][] ReadActions()
    {
        GameControl keys = InputActionManager.Instance.gameControl;
        return
        [
            Of("Ground", "VehicleBase", "Radar"),
            [.. Of("Aviation", "VehicleBase", "Radar"), keys.Ground.MainGunFire, keys.Ground.FollowBullet, keys.Ground.AbandonVehicle],
            [.. Of("Army"), keys.VehicleBase.OpenMiniMap, keys.VehicleBase.UnlockMouse, keys.Ground.AbandonVehicle],
            Of("FreeCamera")
        ];

        InputAction[] Of(params string[] maps) => [.. maps.SelectMany(map => keys.asset.FindMap(map)!.Actions).Where(static action => !UnusedActions.Contains(action.ToString()))];
    }

    internal static string LabelOf(InputAction action)
    {
        // F4 to F9 fire the guns that have a trigger of their own.
        if (action.Name is ['F', >= '4' and <= '9' and var digit])
            return LocalizationManager.Format("GunGroupKey", digit - '3');

        string own = $"Key_{action.Map!.Name}_{action.Name}";
        return LocalizationManager.Get(LocalizationManager.LanguageKey.ContainsKey(own) ? own : action.Name);
    }

    public override void OnActivate() => view.RebindCancelButton.Click += (_, _) => _listening?.Cancel();

    public override void AddListeners()
    {
        base.AddListeners();
        Listen(InputActionManager.Instance.IsGamePadInForce, (_, _) => Invalidate());
        Listen(InputActionManager.Instance.OnLayoutChanged, Invalidate);
    }

    protected override void AddRows(SettingRows rows)
    {
        rows.AddSection("MappingLayout", "HudLayout");
        rows.AddButton("GroundLayout", "Ground", "Edit", EditLayout);
        AddReset("ResetUI", "HudLayoutReset", LocalizationManager.Get("HudLayoutReset"), CommonDataManager.Instance.ResetUICustom);

        InputAction[][] groups = ReadActions();
        foreach (IGrouping<string, InputAction> map in groups.SelectMany(static group => group).Distinct().GroupBy(static action => action.Map!.Name))
        {
            rows.AddSection($"{map.Key}Keys", map.Key);
            foreach (InputAction action in map)
                AddRow(rows, action, [.. groups.Where(group => group.Contains(action)).SelectMany(static group => group).Distinct()]);
        }

        rows.AddSection("DeviceInput", "Keys");
        AddReset("ResetBinding", "ResetKeys", CommonDataManager.KeyResetQuestion, () =>
        {
            CommonDataManager.Instance.ResetBinding();
            Fill();
        });

        void AddReset(string name, string label, string question, Action reset) =>
            rows.AddButton(name, label, "ResetToDefault", () => GameDialog.Ask(question, reset, AliveToken));
    }

    private void EditLayout() => UIManager.Instance.ShowGameComponentUI<HudCustomizeUICtrl>(UIEnum.HUD_CUSTOMIZE_UI, editor =>
    {
        // The player may have closed the settings while the editor was loading.
        if (!IsAlive)
            return;

        ctrl.HideForChildScreen();
        editor.OnClosed = () =>
        {
            // Reopen the settings, unless a match has begun and closed them for good.
            if (IsAlive)
                GameSettingXmlCtrl.Reopen();
        };
    });

    /// <summary>Adds a row for an action, unless it has no binding to show.</summary>
    private void AddRow(SettingRows rows, InputAction action, InputAction[] all)
    {
        int[] shown = [.. Enumerable.Range(0, action.Bindings.Count).Where(i => IsShown(action.Bindings[i]))];
        if (shown.Length == 0)
            return;

        Control row = RootUI.GetTemplate("tpl-key-row")!.Clone();
        row.Part<TextBlock>("label").Text = LabelOf(action);
        row.Part<Panel>("keys").Children.AddRange(shown.Select(i => MakeKey(action, i, all)));
        rows.Add(row);

        // Mouse movement cannot be rebound.
        static bool IsShown(InputBinding binding) => binding.Composite == CompositeKind.None && !binding.EffectivePath.EndsWith("/delta", StringComparison.Ordinal)
            && (!IsForGamePad(binding) || InputActionManager.Instance.IsGamePadConnected());
    }

    private Button MakeKey(InputAction action, int index, InputAction[] all)
    {
        InputBinding binding = action.Bindings[index];
        string name = binding.EffectivePath.Length > 0 ? SceneHost.Current.Service<InputDevices>().LabelOf(binding.EffectivePath) : "…";
        var key = (Button)RootUI.GetTemplate("tpl-key")!.Clone();
        key.Content = RoleSigns.TryGetValue(binding.Name, out string? sign) ? $"{sign} {name}" : IsModifier(binding) ? $"{name} +" : name;
        key.Classes.Set("pad", IsForGamePad(binding));
        key.Click += (_, _) => ListenForKeyAsync(action, index).Forget("Choosing a key");

        string[] others = [.. all.Where(other => other != action && other.Bindings.Any(IsSameKey)).Select(LabelOf)];
        key.Classes.Set("conflict", others.Length > 0);
        if (others.Length > 0)
            ToolTip.SetTip(key, LocalizationManager.Format("KeyConflict", LocalizationManager.List(others)));
        return key;

        // Conflicts among the default bindings are intended: those actions apply in different situations.
        bool IsSameKey(InputBinding other) => (IsChosen(other) || IsChosen(binding)) && !IsModifier(other) && !IsModifier(binding)
            && other.EffectivePath.Length > 0 && other.EffectivePath.Equals(binding.EffectivePath, StringComparison.OrdinalIgnoreCase);
    }

    private async Task ListenForKeyAsync(InputAction action, int index)
    {
        if (_listening is not null)
            return;

        CancellationToken alive = AliveToken;
        using CancellationTokenSource listening = _listening = CancellationTokenSource.CreateLinkedTokenSource(alive);
        view.RebindText.Text = LocalizationManager.Format("PressKeyFor", LabelOf(action));
        view.RebindOverlay.IsVisible = true;
        try
        {
            string[] others = IsForGamePad(action.Bindings[index]) ? KeyboardAndMouse : GamePads;
            string? chosen = await SceneHost.Current.Service<InputActions>().ListenForControl(CancelKey, others, listening.Token);
            if (chosen is null or MenuButton)
                InputActionManager.Instance.NoteMenuPress(isGamepad: chosen is not null);

            // The menu button and the screenshot keys always keep their own function.
            if (chosen is not (null or MenuButton or "<Keyboard>/f11" or "<Keyboard>/f12") && !IsOnCancelButton(chosen))
                Rebind(action, index, chosen);
        }
        catch (OperationCanceledException) when (!alive.IsCancellationRequested)
        {
            // Cancelled by the player.
        }
        finally
        {
            _listening = null;
        }

        view.RebindOverlay.IsVisible = false;
        Fill();
    }

    /// <summary>Whether the pressed key is the click on the cancel button, which must not become the new binding.</summary>
    private bool IsOnCancelButton(string path) => path switch
    {
        "<Mouse>/leftButton" => UiHost.Of(view.root)!.Input.Pick(SceneHost.Current.Service<InputDevices>().Mouse.Position)?.FindAncestorOfType<Button>() == view.RebindCancelButton,
        "<Gamepad>/buttonSouth" => view.RebindCancelButton.IsPointerOver,
        _ => false
    };

    private static void Rebind(InputAction action, int index, string path)
    {
        // The wheel reports a single direction. An action that uses both needs the whole axis.
        if (path.StartsWith(Wheel, StringComparison.Ordinal) && action.Bindings[index].Path == $"{Wheel}y")
            path = $"{Wheel}y";

        string id = action.Id.ToString();
        if (ChosenKeys.Find(key => key.actionId == id && key.bindId == index) is { } known)
            known.overridePath = path;
        else
            ChosenKeys.Add(new OverrideKey { actionId = id, bindId = index, overridePath = path });
        CommonDataManager.Instance.GetControlSetting().ApplyControl();
        CommonDataManager.Instance.SaveStorage();
    }

    private static bool IsChosen(InputBinding binding) => binding.EffectivePath != binding.Path;
    private static bool IsModifier(InputBinding binding) => binding.Name == "modifier";
    private static bool IsForGamePad(InputBinding binding) => binding.Groups.Contains(GamePadGroup) || binding.Path.StartsWith("<Gamepad>", StringComparison.Ordinal);
}
