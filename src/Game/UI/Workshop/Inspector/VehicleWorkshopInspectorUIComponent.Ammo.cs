/*
 * Draws the inspector's rows for the shells of a gun. DrawBulletPropertyField shows either a list
 * with a button for each shell or, if one is in focus, the values of that shell: those common to
 * all kinds first, then those of its own kind, then computed figures. Which of the two appears
 * follows from SubFocus, so the buttons of the list only move the focus. The rows work on the
 * property objects of the shell itself, whose defaults are mapped before the rows are drawn.
 */
using System.Globalization;
using Vantrel.Core.GameMode;

namespace Vantrel.Core.VehicleWorkshop;

// The shells of a gun: all of them, or one with all its values.
public sealed partial class VehicleWorkshopInspectorUIComponent
{
    /// <summary>
    /// Falls back to the list if the focus is not on an existing shell. With two shells left, a
    /// focus on index 2 fails the comparison with the count and shows the list instead of reading
    /// past its end.
    /// </summary>
    private void DrawBulletPropertyField(List<BaseBulletProperty> ammo)
    {
        if (SubFocus is { Kind: EVehicleSubObject.Ammo, Index: >= 0 and var index } && index < ammo.Count)
            DrawPickedBullet(ammo, index);
        else
            DrawBulletList(ammo);
    }

    private void DrawBulletList(List<BaseBulletProperty> ammo)
    {
        _builder.BeginSection(LocalizationManager.Get("BulletType"));
        for (int i = 0; i < ammo.Count; i++)
        {
            // A copy for each pass, as the lambda would otherwise share the loop variable. With
            // three shells, every button would then focus index 3, which does not exist. The focus
            // counts from 0, while the caption made by GetAmmoName counts from 1.
            int shell = i;
            DrawButton(VehicleDIYSubObjects.GetAmmoName(ammo[i], i), ">", () => FocusSubObject(EVehicleSubObject.Ammo, shell));
        }

        string label = LocalizationManager.Get("Add");
        InspectorButtonRow row = _builder.AddButton(label, label, "+");
        row.onClicked = () =>
        {
            // Read when the button is clicked and not when the row is drawn, as the pick may have
            // changed or gone by then. Without a picked part no menu opens.
            if (gameMode.CurPickedRule.Get() is not { } picked)
                return;

            // The menu is reused, so entries from the last time it was open have to go before new
            // ones are added.
            ctrl.ContextMenu.Clear();
            VehicleDIYSubObjects.BuildAddMenu(gameMode, picked.FullPath, picked.Rule.ruleGuid, ctrl.ContextMenu, AliveToken);
            ctrl.ContextMenu.ShowBelow(row.button);
        };
    }

    /// <summary>
    /// Expects an index within the list, which DrawBulletPropertyField has checked, and a picked
    /// part, as PickedRule is used here without a check for null.
    /// </summary>
    private void DrawPickedBullet(List<BaseBulletProperty> ammo, int index)
    {
        BaseBulletProperty shell = ammo[index];
        // Pairs the shell's values with those of a default shell before any row is drawn, so that
        // the rows can rely on the defaults of this shell.
        MapDefaultFields(shell, VehicleDIYSubObjects.GetDefaultShell(PickedRule!, shell));
        _builder.BeginSection(VehicleDIYSubObjects.GetAmmoName(shell, index));
        if (ammo.Count > 1)
        {
            // Both buttons wrap around. Adding the count keeps the dividend from becoming
            // negative, as -1 % 3 is -1 in C#. With three shells, going back from index 0 gives (0
            // + 3 - 1) % 3 = 2, and going forward from 2 gives (2 + 1) % 3 = 0. A single shell
            // would only lead back to itself, so it gets no buttons.
            DrawAction("<", () => FocusSubObject(EVehicleSubObject.Ammo, (index + ammo.Count - 1) % ammo.Count));
            DrawAction(">", () => FocusSubObject(EVehicleSubObject.Ammo, (index + 1) % ammo.Count));
        }

        RefreshAmmoCard(shell, index);
        DrawCommonValues(shell);
        _builder.BeginSection(LocalizationManager.Get("BulletType"));
        DrawOwnValues(shell);
        DrawBulletDebugInfo(shell);
        _builder.EndSection();

        // Copied to a local, so that the actions still apply to the part they were drawn for, even
        // if another one is picked before the deletion is confirmed.
        string ruleGuid = PickedRule!.ruleGuid;
        DrawAction("CopyBullet", () => VehicleDIYSubObjects.CopyAmmo(gameMode, ruleGuid, index));
        DrawAction("Remove", () => ConfirmDelete(() => VehicleDIYSubObjects.RemoveAmmo(gameMode, ruleGuid, index)), danger: true);
        EndActionRows();
    }

    /// <summary>
    /// Begins three sections, or four for a shell with the de Marre formula, where the damage
    /// values are split in two.
    /// </summary>
    private void DrawCommonValues(BaseBulletProperty shell)
    {
        _builder.BeginSection(LocalizationManager.Get("Basic"));
        DrawInputField(nameof(shell.name), shell.name);
        DrawEnumListField(nameof(shell.bulletVfxType), shell.bulletVfxType, EnumChoices<EBulletVFXType>.Values, refreshOnChanged: false);

        _builder.BeginSection(LocalizationManager.Get("Performance"));
        DrawToggleableField(nameof(shell.velocity), shell.velocity);
        DrawToggleableField(nameof(shell.mass), shell.mass);
        DrawToggleableField(nameof(shell.caliber), shell.caliber);
        DrawToggleableField(nameof(shell.gravityDamper), shell.gravityDamper);
        DrawToggleableField(nameof(shell.fireRecoil), shell.fireRecoil);
        DrawToggleableField(nameof(shell.maxCapability), shell.maxCapability);
        // These three values go into the penetration table of the card, which is likewise shown
        // only for shells with the de Marre formula.
        if (shell.IsDemarrePeneration())
        {
            DrawToggleableField(nameof(shell.drag), shell.drag);
            DrawToggleableField(nameof(shell.demarreConst), shell.demarreConst);
            DrawToggleableField(nameof(shell.penetrationVsAngleCoff), shell.penetrationVsAngleCoff);
        }

        // With the de Marre formula, the next two values apply only to hit point damage.
        string damage = LocalizationManager.Get("Damage");
        _builder.BeginSection(shell.IsDemarrePeneration() ? $"{damage} · {LocalizationManager.Get("HealthBased")}" : damage);
        DrawToggleableField(nameof(shell.damage), shell.damage);
        DrawToggleableField(nameof(shell.hpPenetration), shell.hpPenetration);
        // The section above was titled as based on hit points, so the explosive values need one of
        // their own. Without the formula they simply continue the section above.
        if (shell.IsDemarrePeneration())
            _builder.BeginSection(damage);
        DrawToggleableField(nameof(shell.explosiveMassEqualTNT), shell.explosiveMassEqualTNT);
        DrawToggleableField(nameof(shell.fuseDelay), shell.fuseDelay);
    }

    /// <summary>Draws the values that not all kinds of shells have.</summary>
    private void DrawOwnValues(BaseBulletProperty shell)
    {
        // A check of its own, because a switch runs only one case. A shell of this type that also
        // matches a case below gets both groups of rows.
        if (shell is AbstractExplosionBulletProperty blast)
        {
            DrawToggleableField(nameof(blast.explosionRange), blast.explosionRange);
            DrawToggleableField(nameof(blast.maxDamagePershell), blast.maxDamagePershell);
            DrawToggleableField(nameof(blast.forceModuleDestroyedRange), blast.forceModuleDestroyedRange);
        }

        // The first case that fits the shell's type is taken, so a case for a derived type has to
        // stand above that of its base. A kind without a case adds no rows here.
        switch (shell)
        {
            case PenetrateBulletProperty own: DrawWarhead(own.warhead); break;
            case HEATBulletProperty own: DrawWarhead(own.warhead); break;
            case ExplosionBulletProperty own: DrawWarhead(own.warhead); break;
            case ATGMBulletProperty own: DrawMissile(own.warhead, own.Guidance, null); break;
            // The cast gives null for a missile without a proximity fuse, and DrawMissile then
            // shows the deceleration.
            case ExplosionATGMBulletProperty own: DrawMissile(own.warhead, own.Guidance, (own as VTATGMBulletProperty)?.vtRange); break;
            case VTExplosionBulletProperty own:
                DrawWarhead(own.warhead);
                DrawToggleableField(nameof(own.vtRange), own.vtRange);
                break;
            case SmokeBulletProperty own:
                DrawToggleableField(nameof(own.duration), own.duration);
                DrawToggleableField(nameof(own.radius), own.radius);
                break;
        }
    }

    /// <summary>
    /// Generic because the enum of warheads differs between kinds of shells; missiles use
    /// RocketWarhead. The type is inferred from the property, so the choices offered match it.
    /// </summary>
    private void DrawWarhead<T>(EnumProperty<T> warhead) where T : struct, Enum => DrawEnumListField("warhead", warhead, EnumChoices<T>.Values, refreshOnChanged: false);

    /// <param name="vtRange">Range of the proximity fuse; null without such a fuse. It is shown in place of the deceleration.</param>
    private void DrawMissile(EnumProperty<RocketWarhead> warhead, GuidedBulletValues guidance, FloatClampToggleableProperty? vtRange)
    {
        DrawWarhead(warhead);
        DrawToggleableField("disturbRange", guidance.DisturbRange);
        DrawToggleableField("maxRotateDegree", guidance.MaxRotateDegree);
        DrawSwitchField("isAutoGuided", guidance.IsAutoGuided);
        DrawToggleableField("fuelDuration", guidance.FuelDuration);
        DrawToggleableField("acceleration", guidance.Acceleration);
        if (vtRange is not null)
            DrawToggleableField("vtRange", vtRange);
        else
            DrawToggleableField("deceleration", guidance.Deceleration);
        DrawSwitchField("isTv", guidance.IsTv);
    }

    /// <summary>
    /// The figures are computed while the rows are drawn, so the button for recalculating them only
    /// has to redraw the inspector.
    /// </summary>
    private void DrawBulletDebugInfo(BaseBulletProperty shell)
    {
        float speed = shell.velocity.GetValue();
        _builder.BeginSection(LocalizationManager.Get("BulletDebugInfo"));
        DrawButtonField("RecalculateBulletInfo", ">", RefreshInspector);
        _builder.AddContent(FormatNumber("KineticEnergyDamageHp", BulletUtil.GetKineticEnergyDamageHP(shell.mass.GetValue(), speed)));
        _builder.AddContent(FormatNumber("ExplosiveEnergyDamageHp", BulletUtil.GetExplosiveEnergyDamageHP(shell.explosiveMassEqualTNT.GetValue())));
        DrawButtonField("Detail", ">", ReopenAmmoCard);

        // Writes two decimals in the number format of the current culture, such as 12.50 or 12,50.
        static string FormatNumber(string key, float hp) => LocalizationManager.Format(key, hp.ToString("F2", CultureInfo.CurrentCulture));
    }
}
