using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>
/// Dispatches the number keys. They select an entry of the open list for repairs or crew replacement. Without an entry, they select shells.
/// </summary>
public sealed class VehicleBaseNumericalKeyComponent : VehicleBaseComponent
{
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

    /// <summary>Shows the key for a number.</summary>
    public static void ShowKey(TextBlock sign, int number) => KeyPrompts.Bind(sign, () => sign.Text = GetDisplayName(number));

    /// <summary>Name of a number key, or an arrow for the D-pad. Empty for numbers without a key.</summary>
    private static string GetDisplayName(int number) => number < 1 || number > Keys.Length ? "" : Keys[number - 1].GetCertainDisplayString() switch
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
            Listen(() => key.Started += onKey, () => key.Started -= onKey);
        }
    }

    private void OnKey(int index) =>
        VtrEventManager.DispatchEvent(new NumericalKeyEvent
        {
            NumericalKeyType = Entity.Components.OfType<VehicleBaseModulePickComponent>().FirstOrDefault(static list => list.HasChoice)?.KeyType ?? ENumericalKeyType.Ammunition,
            Index = index
        });
}
