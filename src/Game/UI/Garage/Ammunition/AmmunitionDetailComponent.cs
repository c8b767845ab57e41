/*
 * Fills the detail pane of the ammunition screen with the figures, tables and charts of the shell
 * selected in the belt. OnActivate fetches the belt component, which AddListeners needs in order
 * to connect later selections to Show. Show writes the plain figures and then calls the methods
 * for penetration, slopes, shatter and drop, which hide their section when it does not apply to
 * the shell. The ratio set by the slider outlives a change of shell and feeds just the slope
 * table, so moving the slider leaves the other sections alone.
 */
using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>Details of the selected shell: its effect by distance and angle of impact.</summary>
public sealed class AmmunitionDetailComponent : AmmunitionXmlComponent
{
    /// <summary>
    /// Column and row headings of the penetration table. ShowPenetration uses their positions as
    /// indices into the matrix, as table[angle, distance], so their order and number must match
    /// what BulletUtil.CalculatePenetrationMatrix returns.
    /// </summary>
    private static readonly string[] Angles = ["0°", "30°", "60°"], Distances = ["10m", "100m", "500m", "1000m", "1500m", "2000m"];

    /// <summary>Limits for the ratio of the shell's calibre to the armour's thickness, which the player sets by a slider.</summary>
    private const float MinCaliberRatio = 0.1f, MaxCaliberRatio = 3;

    private AmmunitionBeltComponent _belt = null!;
    private float _armorCaliberRatio = 1;

    public override void OnActivate()
    {
        _belt = Entity.Get<AmmunitionBeltComponent>()!;
        view.CaliberSlider.SetQuietly(_armorCaliberRatio);
        ShowRatio();
        foreach ((Button tab, Control page) in Pages())
            tab.Click += (_, _) => ShowPage(page);
        ShowPage(view.PenetrationPage);
        // A selection made before AddListeners runs does not reach Show through the event, so it
        // is shown here. Without a selection the pane is left as it is.
        if (_belt.SelectedBulletData is { } shell)
            Show(shell);
    }

    public override void AddListeners()
    {
        base.AddListeners();
        _belt.OnBulletSelected += Show;
        view.CaliberSlider.Changed += OnRatioChanged;
    }

    private void Show(BulletData shell)
    {
        view.DetailSection.IsVisible = true;
        view.Placeholder.IsVisible = false;
        view.DetailNameLabel.Text = shell.GetBulletName();
        view.DetailSubLabel.Text = GameDataManager.isSupervisedVersion ? "" : shell.GetWarheadLocalizedName();
        view.StatPenetrationLabel.Text = $"{ShellTexts.Range(shell.GetPenetrationRange(null, 0))} {LocalizationManager.Get("mm")}";
        view.StatDamageLabel.Text = ShellTexts.Range(shell.GetDamageRange(null, 0));
        view.StatVelocityLabel.Text = ShellTexts.WithUnit(shell.velocity, "m/s");
        view.PenetrationModeBadge.IsVisible = shell.IsDemarrePeneration();
        view.StatExplosionRow.IsVisible = shell is AbstractExplosionBullet;
        if (shell is AbstractExplosionBullet explosive)
            view.StatExplosionRangeLabel.Text = ShellTexts.WithUnit(explosive.ExplosionRange, "m");

        // An unset vehicle counts as one without module support. ShowShatter reads this block's
        // visibility, so it must be set before that call.
        view.ModuleBlock.IsVisible = AmmunitionXmlCtrl.vehicleInfo?.IsSupportModuleMode() ?? false;
        view.StatMassLabel.Text = ShellTexts.WithUnit(shell.moduleData.mass, "kg");
        view.StatTNTLabel.Text = ShellTexts.WithUnit(shell.moduleData.explosiveMassEqualTNT, "g");
        view.StatFuseDelayLabel.Text = ShellTexts.WithUnit(shell.moduleData.fuseDelay, "m");
        view.StatFuseSensLabel.Text = ShellTexts.WithUnit(shell.moduleData.fuseSensitivity, "mm");
        ShowPenetration(shell);
        ShowSlopes(shell);
        ShowShatter(shell);
        ShowDrop(shell);

        // Hide the ballistics of bombs, which have no muzzle velocity, and of torpedoes, which do not fly.
        view.BallisticsTab.IsVisible = shell is not (IBombType or ITorpedoType);
        // The open page can lose its tab when the selection changes, for example from a shell to a
        // bomb, so the pane falls back to the penetration page.
        if (!view.BallisticsTab.IsVisible && view.BallisticsPage.IsVisible)
            ShowPage(view.PenetrationPage);
    }

    private (Button Tab, Control Page)[] Pages() =>
        [(view.BallisticsTab, view.BallisticsPage), (view.PenetrationTab, view.PenetrationPage), (view.TerminalTab, view.TerminalPage)];

    private void ShowPage(Control chosen)
    {
        // The assignment passed as an argument shows or hides the page and gives its tab the same
        // state, so the marked tab is that of the visible page.
        foreach ((Button tab, Control page) in Pages())
            tab.Classes.Set("g-selected", page.IsVisible = page == chosen);
    }

    private void ShowShatter(BulletData shell)
    {
        view.ShatterSection.IsVisible = view.ModuleBlock.IsVisible && ShatterChartElement.CanShow(shell);
        view.NoShatterLabel.IsVisible = !view.ShatterSection.IsVisible;
        if (view.ShatterSection.IsVisible)
            view.ShatterCanvas.SetData(shell);
    }

    /// <summary>Shows the drop over distance. The flatter the trajectory, the longer the chart's range.</summary>
    private void ShowDrop(BulletData shell)
    {
        view.BallisticDropSection.IsVisible = shell.velocity > 0;
        if (shell.velocity <= 0)
            return;

        float drag = shell.GetDrag(), drop = BallisticSolver.XY(BallisticSolver.TimeAtDistance(1000, shell.velocity, drag), shell.gravityDamper, shell.velocity, drag).Y;
        // A drop of 3 gives 2000 m, 20 gives 1500 m and 50 already 1000 m. With drag this is just
        // an upper limit: velocity 100 and drag 0.5 end the chart at 0.9 * 100 / 0.5 = 180 m.
        float range = drop < 5 ? 2000 : drop < 50 ? 1500 : 1000;

        // End the chart where drag stops the shell: a flamethrower's jet flies only a short distance.
        view.BallisticDropCanvas.SetData(shell.velocity, shell.gravityDamper, drag > 0 ? MathF.Min(range, 0.9f * shell.velocity / drag) : range, drag);
    }

    /// <summary>Shows a kinetic shell's penetration by distance and angle.</summary>
    private void ShowPenetration(BulletData shell)
    {
        view.PenSection.IsVisible = shell.IsDemarrePeneration();
        if (!shell.IsDemarrePeneration())
            return;

        view.DemarreConstLabel.Text = $"{LocalizationManager.Get("DemarreConst")} {ShellTexts.Number(shell.GetDemarreConst())}";
        view.PenGrid.Children.Clear();
        AddRow("tpl-pen-row", view.PenGrid, true, ["", .. Angles]);
        float[,] table = BulletUtil.CalculatePenetrationMatrix(null, shell);
        for (int i = 0; i < Distances.Length; i++)
            AddRow("tpl-pen-row", view.PenGrid, false, [Distances[i], .. Angles.Select((_, angle) => $"{MathF.Round(table[angle, i])} {LocalizationManager.Get("mm")}")]);
    }

    /// <summary>Shows the ricochet chance and the normalization for 0°, 30°, 60° and 90°, and for all angles in the shell's tables.</summary>
    private void ShowSlopes(BulletData shell)
    {
        WarheadSlope slope = shell.GetWarheadSlope();
        // The pattern also fails when the slope, either table or its list is null, which is why
        // the code below can use both tables without further checks.
        view.SlopeSection.IsVisible = slope is { warheadRicochet.ricochets.Count: > 0, warheadNormalization.normalizations.Count: > 0 };
        if (!view.SlopeSection.IsVisible)
            return;

        // The tables are queried by thickness, not by ratio: calibre 88 at ratio 2 gives 44 mm.
        // The clamp keeps the divisor at 0.1 or more, so a ratio of 0 gives 880 mm and no division
        // by zero.
        float armor = shell.caliber / Math.Clamp(_armorCaliberRatio, MinCaliberRatio, MaxCaliberRatio);
        var angles = new SortedSet<float> { 0, 30, 60, 90 };
        angles.UnionWith(slope.warheadRicochet!.ricochets.SelectMany(static row => row.angles).Select(static point => point.strikeAngle));
        angles.UnionWith(slope.warheadNormalization!.normalizations.SelectMany(static row => row.angles).Select(static point => point.strikeAngle));
        view.SlopeList.Children.Clear();
        AddRow("tpl-slope-row", view.SlopeList, true, [LocalizationManager.Get("Angle"), LocalizationManager.Get("Ricochet"), LocalizationManager.Get("Normalization")]);
        foreach (float angle in angles)
        {
            float turn = slope.GetNormalizeAngle(angle, shell.caliber, armor);
            Panel row = AddRow("tpl-slope-row", view.SlopeList, false,
            [
                ShellTexts.Number(angle) + "°", ShellTexts.Number(slope.warheadRicochet.GetRicochetProb(angle, shell.caliber, armor) * 100, "0.0") + " %",
                ShellTexts.Number(turn, "0.0")
            ]);
            // The last cell holds the normalization, so the row template must end with it. A turn
            // of exactly 0 gets neither class.
            row.Children[^1].Classes.Set("am-slope-norm-positive", turn > 0);
            row.Children[^1].Classes.Set("am-slope-norm-negative", turn < 0);
        }
    }

    /// <summary>
    /// Clones a row and writes the texts into its children by position. The template needs at least
    /// as many children as there are texts, and these must be text blocks, or the index or the cast
    /// throws.
    /// </summary>
    private Panel AddRow(string template, Panel parent, bool isHeader, string[] texts)
    {
        var row = (Panel)ctrl.GetTemplate(template)!.CloneInto(parent);
        for (int i = 0; i < texts.Length; i++)
        {
            var cell = (TextBlock)row.Children[i];
            cell.Text = texts[i];
            cell.Classes.Set("am-pen-cell-header", isHeader || i == 0);
        }

        return row;
    }

    private void OnRatioChanged(float ratio)
    {
        _armorCaliberRatio = ratio;
        ShowRatio();
        if (_belt.SelectedBulletData is { } shell)
            ShowSlopes(shell);
    }

    private void ShowRatio() => view.CaliberValueLabel.Text = ShellTexts.Number(_armorCaliberRatio, "0.0");
}
