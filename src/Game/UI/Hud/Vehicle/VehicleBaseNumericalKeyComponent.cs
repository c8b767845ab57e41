namespace Vantrel.Core;

/// <summary>
/// Passes the number keys on. They choose shells, or parts to repair or crew to replace as long as one of these two is being
/// chosen from.
/// </summary>
public sealed class VehicleBaseNumericalKeyComponent : VehicleBaseComponent
{
    private bool _isRepairUI;
    private bool _isCrewUI;

    private static InputAction[] Keys
    {
        get
        {
            GameControl.VehicleBaseActions keys = InputActionManager.Instance.gameControl.VehicleBase;
            return
            [
                keys.SelectFirst, keys.SelectSecond, keys.SelectThird, keys.SelectForth, keys.SelectFifth,
                keys.SelectSixth, keys.SelectSeventh, keys.SelectEighth, keys.SelectNinth
            ];
        }
    }

    /// <summary>What the player has to press for a number, short enough to stand beside a count; nothing for those beyond 9.</summary>
    public static string GetDisplayName(int number) => number < 1 || number > Keys.Length ? "" : Keys[number - 1].GetCertainDisplayString() switch
    {
        "D-Pad Up" => "↑",
        "D-Pad Right" => "→",
        "D-Pad Down" => "↓",
        "D-Pad Left" => "←",
        var name => name
    };

    public override void AddListeners()
    {
        base.AddListeners();
        foreach ((int index, InputAction key) in Keys.Index())
        {
            Action<InputActionContext> onKey = _ => OnKey(index);
            Hear(() => key.Started += onKey, () => key.Started -= onKey);
        }

        Hear<ToggleManualRepairUIEvent>(OnToggleRepair);
        Hear<ToggleCrewUIEvent>(OnToggleCrew);
    }

    private void OnToggleRepair(ToggleManualRepairUIEvent toggle) => _isRepairUI = toggle.IsShow;
    private void OnToggleCrew(ToggleCrewUIEvent toggle) => _isCrewUI = toggle.IsShow;

    private void OnKey(int index)
    {
        NumericalKeyEvent key = RecyclableVtrEvent.Get<NumericalKeyEvent>();
        key.NumericalKeyType = _isRepairUI ? ENumericalKeyType.Repair : _isCrewUI ? ENumericalKeyType.SubstituteCrew : ENumericalKeyType.Ammunition;
        key.Index = index;
        VtrEventManager.DispatchEvent(key);
    }
}
