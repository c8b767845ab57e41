/*
 * Shows a card with a schematic and, for shells with the de Marre formula, a penetration table.
 * Drawing a shell in the inspector calls RefreshAmmoCard, which decides by a key of part and index
 * whether the player has closed the card for this shell. RefreshAmmoCardOnSave renews an open card
 * without redrawing the rows, and both fill it through BuildAmmoCard. A closed card stays closed
 * until another shell is drawn or ReopenAmmoCard is called.
 */
using System.Globalization;
using Avalonia.Controls;
using Avalonia.Media;
using Vantrel.Core.GameMode;

namespace Vantrel.Core.VehicleWorkshop;

// Card beside the inspector with details of a shell.
public sealed partial class VehicleWorkshopInspectorUIComponent
{
    /// <summary>
    /// Columns and rows of the penetration table. With the headings, six distances and three angles
    /// make 7 × 4 = 28 cells.
    /// </summary>
    private static readonly int[] DebugDistances = [10, 100, 500, 1000, 1500, 2000];
    private static readonly int[] DebugAngles = [0, 30, 60];

    /// <summary>Key of the shell and part that the card showed last. The player can close the card for this shell.</summary>
    private string _ammoCardKey = "";
    private bool _ammoCardDismissed, _ammoCardDrawn;
    private ShellSchematicControl? _shellSchematic;

    private void RefreshAmmoCard(BaseBulletProperty shell, int index)
    {
        _ammoCardDrawn = true;
        string key = string.Create(CultureInfo.InvariantCulture, $"{PickedRule!.ruleGuid}#{index}");
        // Redrawing the same shell keeps the card closed, while a step from index 0 to 1 changes
        // the key and opens it again.
        if (key != _ammoCardKey)
            (_ammoCardKey, _ammoCardDismissed) = (key, false);

        SetVisible(view.AmmoCardOverlay, !_ammoCardDismissed);
        if (!_ammoCardDismissed)
            BuildAmmoCard(shell, index);
    }

    /// <summary>
    /// Checks the focus and the index again, as the list may have become shorter since the card was
    /// drawn.
    /// </summary>
    private void RefreshAmmoCardOnSave()
    {
        if (_ammoCardDrawn && !_ammoCardDismissed && SubFocus is { Kind: EVehicleSubObject.Ammo, Index: >= 0 and var index } &&
            VehicleDIYSubObjects.GetAmmo(_properties) is { } ammo && index < ammo.Count)
        {
            BuildAmmoCard(ammo[index], index);
        }
    }

    private void ReopenAmmoCard()
    {
        // Has to come first, as RefreshAmmoCardOnSave skips a dismissed card and would leave old
        // contents in it.
        _ammoCardDismissed = false;
        RefreshAmmoCardOnSave();
        SetVisible(view.AmmoCardOverlay, true);
    }

    private void CloseAmmoCard()
    {
        _ammoCardDismissed = true;
        // The schematic is unbound while hidden; BuildAmmoCard binds it again when the card is
        // reopened.
        _shellSchematic?.Unbind();
        SetVisible(view.AmmoCardOverlay, false);
    }

    private void BuildAmmoCard(BaseBulletProperty shell, int index)
    {
        view.AmmoCardTitleLabel.Text = VehicleDIYSubObjects.GetAmmoName(shell, index);
        _shellSchematic?.Bind(shell);
        SetVisible(view.AmmoCardPenTableLabel, shell.IsDemarrePeneration());
        if (shell.IsDemarrePeneration())
            WritePenetrationTable(shell);
    }

    private ShellSchematicControl CreateShellSchematic() => new(view.AmmoCardSchematic, view.AmmoCardValueLabel)
    {
        onBeginDrag = BeginParameterDrag,
        onValueChanged = NotifyParameterChanged,
        onEndDrag = EndParameterDrag
    };

    /// <summary>Writes the shell's penetration in millimetres, with a row for each angle.</summary>
    private void WritePenetrationTable(BaseBulletProperty shell)
    {
        // Cells are only ever appended, so the old ones must go first. Their order is the layout:
        // the empty cell fills the corner above the angles.
        view.AmmoCardPenTableLabel.Children.Clear();
        AddCell("", isHeading: true);
        // Distances from 100 are written in thousands, so 10 stays 10, while 100 becomes 0.1k and
        // 1500 becomes 1.5k.
        foreach (int distance in DebugDistances)
            AddCell(distance < 100 ? $"{distance}" : $"{distance / 1000f}k", isHeading: true);

        foreach (int angle in DebugAngles)
        {
            AddCell($"{angle}°", isHeading: true);
            foreach (int distance in DebugDistances)
            {
                // The formula gets the speed left at this distance, not the muzzle velocity. Drag
                // affects the table only through this value.
                float speed = BallisticSolver.SpeedAtDistance(shell.velocity.GetValue(), shell.drag.GetValue(), distance);
                int penetration = BulletUtil.GetDemarrePentration(1, angle, speed, shell.caliber.GetValue(), shell.mass.GetValue(),
                    shell.explosiveMassEqualTNT.GetValue(), shell.demarreConst.GetValue(), shell.penetrationVsAngleCoff.GetValue());
                AddCell($"{penetration}", isHeading: false);
            }
        }
    }

    private void AddCell(string text, bool isHeading)
    {
        var cell = new TextBlock { Text = text, TextAlignment = TextAlignment.Right };
        cell.Classes.Add(isHeading ? "faint" : "strong");
        view.AmmoCardPenTableLabel.Children.Add(cell);
    }
}
