/*
 * Edits the list of shells of a gun. Each operation looks up the part by its GUID through
 * TryGetEditable and silently does nothing if that fails, as menu items and dialogs may run long
 * after they were made. Changes to the list go through Edit, and new shells, whether created or
 * pasted, through Append, which also picks them. The clipboard holds YAML with the name of the
 * shell's type and its values as JSON.
 */
using Vantrel.Core.GameMode;

namespace Vantrel.Core.VehicleWorkshop;

// Shells of a gun: adding by kind, copying, and importing the gun's default shells.
public static partial class VehicleDIYSubObjects
{
    /// <summary>
    /// The order is that of the menu, and AddAmmo takes an index into this table. A divider follows
    /// each entry with endsGroup; the last one has none, as the paste item brings its own.
    /// </summary>
    private static readonly AmmoType[] AmmoTypes =
    [
        new("AddPenetrateBullet", static () => new PenetrateBulletProperty(), endsGroup: true),
        new("AddHEATBullet", static () => new HEATBulletProperty(), endsGroup: true),
        new("AddExplosionBullet", static () => new ExplosionBulletProperty(), endsGroup: false),
        new("AddVTExplosionBullet", static () => new VTExplosionBulletProperty(), endsGroup: true),
        new("AddATGMBullet", static () => new ATGMBulletProperty(), endsGroup: false),
        new("AddExplosionATGMBullet", static () => new ExplosionATGMBulletProperty(), endsGroup: false),
        new("AddVTATGMBullet", static () => new VTATGMBulletProperty(), endsGroup: true),
        new("AddSmokeBullet", static () => new SmokeBulletProperty(), endsGroup: false)
    ];

    private static IDisplay Display => SceneHost.Current.Service<DisplayService>().Display;

    /// <summary>Adds the menu items for new shells.</summary>
    public static void BuildAddMenu(VehicleDIYGameMode gameMode, string fullPath, string ruleGuid, UIContextMenu menu, CancellationToken alive)
    {
        if (HasDefaultBullets(gameMode, ruleGuid))
            menu.AddItem(LocalizationManager.Get("ImportDefaultBullets"), () => ConfirmImportDefaultAmmo(gameMode, fullPath, ruleGuid, alive), accent: true).AddDivider();

        for (int i = 0; i < AmmoTypes.Length; i++)
        {
            // Each menu item needs its own copy, as i has moved on by the time of the click.
            int type = i;
            menu.AddItem(LocalizationManager.Get(AmmoTypes[i].localizationKey), () => AddAmmo(gameMode, fullPath, ruleGuid, type));
            if (AmmoTypes[i].endsGroup)
                menu.AddDivider();
        }

        menu.AddDivider().AddItem(LocalizationManager.Get("PasteBullet"), () => PasteAmmo(gameMode, fullPath, ruleGuid));
    }

    /// <param name="typeIndex">Index of the kind, in the order of the menu.</param>
    public static void AddAmmo(VehicleDIYGameMode gameMode, string fullPath, string ruleGuid, int typeIndex)
    {
        // An index outside the table gives a default AmmoType, whose create is null, so the
        // pattern fails and nothing is added.
        if (AmmoTypes.ElementAtOrDefault(typeIndex) is { create: { } create })
            Append(gameMode, fullPath, ruleGuid, create());
    }

    public static void RemoveAmmo(VehicleDIYGameMode gameMode, string ruleGuid, int index)
    {
        if (index < 0 || !TryGetEditable(gameMode, ruleGuid, out DIYUserDefined.Rule? rule, out DIYUserCustomizeBaseProperty? properties, out List<BaseBulletProperty>? ammo) || index >= ammo.Count)
            return;

        // Drop the pick before the edit: after the removal, its index would mean the next shell or
        // lie past the end.
        gameMode.CurPickedSubObject.Set(null);
        Edit(gameMode, rule, properties, () => ammo.RemoveAt(index));
    }

    public static void CopyAmmo(VehicleDIYGameMode gameMode, string ruleGuid, int index)
    {
        if (index < 0 || !TryGetEditable(gameMode, ruleGuid, out _, out _, out List<BaseBulletProperty>? ammo) || index >= ammo.Count)
            return;

        // The type name is stored beside the values because ReadShell must create the right kind
        // of shell before it can fill it.
        Display.Clipboard = YamlUtil.SerializeYaml(new CopyJsonContainer { typeName = TypeNames.NameOf(ammo[index].GetType()), values = RecordJson.Designs.Write(ammo[index]) });
        Toast("CopiedBullet");
    }

    /// <summary>Adds the shell from the clipboard, or tells the player that the clipboard contains none.</summary>
    public static void PasteAmmo(VehicleDIYGameMode gameMode, string fullPath, string ruleGuid)
    {
        // Checked before the clipboard, so that no message about its content appears for a part
        // that can't take shells.
        if (!TryGetEditable(gameMode, ruleGuid, out _, out _, out _))
            return;

        string text = Display.Clipboard;
        if (string.IsNullOrEmpty(text))
        {
            Toast("CopyBulletRequired");
            return;
        }

        if (ReadShell(text) is not { } bullet)
        {
            Toast("TypeMismatch");
            return;
        }

        Append(gameMode, fullPath, ruleGuid, bullet);
        Toast("PastedBullet");
    }

    public static bool HasDefaultBullets(VehicleDIYGameMode gameMode, string ruleGuid) =>
        TryGetEditable(gameMode, ruleGuid, out DIYUserDefined.Rule? rule, out _, out _) && TryGetDefaultBullets(rule, out _);

    /// <summary>Default shells of the gun, with mixed belts split into their shells.</summary>
    public static bool TryGetDefaultBullets(DIYUserDefined.Rule rule, out List<BulletData> bullets)
    {
        // An item that is not a gun has no racks, which leads to an empty list and false.
        List<BulletData> racks = (DIYDataManager.Instance.GetData(rule.itemGuid) as DIYGunData)?.GetTankFireParam().bulletData ?? [], single = [];
        // A belt is replaced by its shells, and an empty belt stays as it is. Shells that lie
        // directly in a rack are all kept; those from belts are compared by name with the racks
        // and with what was added so far. Two belts with B, C and C, D give B, C, D.
        foreach (BulletData shell in racks.SelectMany(static shell => shell is ChainBulletData { chainBullets: { Count: > 0 } belt } ? belt : [shell]))
        {
            // Add the shells of mixed belts only once, as different belts often contain the same shells.
            if (racks.Contains(shell) || !racks.Concat(single).Any(known => known.Name == shell.Name))
                single.Add(shell);
        }

        bullets = single;
        return bullets.Count > 0;
    }

    public static void ConfirmImportDefaultAmmo(VehicleDIYGameMode gameMode, string fullPath, string ruleGuid, CancellationToken alive)
    {
        if (!TryGetEditable(gameMode, ruleGuid, out _, out _, out List<BaseBulletProperty>? ammo))
            return;

        // Ask only if there are shells to lose. ImportDefaultAmmo looks up the list again, as the
        // answer may come much later.
        if (ammo.Count == 0)
            ImportDefaultAmmo(gameMode, fullPath, ruleGuid);
        else
            GameDialog.Ask(LocalizationManager.Get("OverrideProperty"), () => ImportDefaultAmmo(gameMode, fullPath, ruleGuid), alive);
    }

    /// <summary>Replaces a gun's shells by its default ones, for the player to edit.</summary>
    public static void ImportDefaultAmmo(VehicleDIYGameMode gameMode, string fullPath, string ruleGuid)
    {
        if (!TryGetEditable(gameMode, ruleGuid, out DIYUserDefined.Rule? rule, out DIYUserCustomizeBaseProperty? properties, out List<BaseBulletProperty>? ammo) ||
            !TryGetDefaultBullets(rule, out List<BulletData> bullets))
            return;

        // The picked shell is about to be replaced.
        gameMode.CurPickedSubObject.Set(null);
        Edit(gameMode, rule, properties, () =>
        {
            ammo.Clear();
            // ImportShell returns null for shells without an editable kind, and OfType leaves
            // those out.
            ammo.AddRange(bullets.Select(ImportShell).OfType<BaseBulletProperty>());
        });
    }

    private static void Append(VehicleDIYGameMode gameMode, string fullPath, string ruleGuid, BaseBulletProperty bullet)
    {
        if (!TryGetEditable(gameMode, ruleGuid, out DIYUserDefined.Rule? rule, out DIYUserCustomizeBaseProperty? properties, out List<BaseBulletProperty>? ammo))
            return;

        bullet.SetPropertyRange();
        Edit(gameMode, rule, properties, () => ammo.Add(bullet));
        // The new shell is the last one, so a gun that had three shells picks index 3. This relies
        // on Edit having already run the action.
        gameMode.PickSubObject(fullPath, ruleGuid, EVehicleSubObject.Ammo, ammo.Count - 1);
    }

    /// <summary>
    /// Returns null if the text holds no container, if its type name yields no shell, or if reading
    /// throws a BadDataException. The caller shows one message for all of these.
    /// </summary>
    private static BaseBulletProperty? ReadShell(string text)
    {
        try
        {
            if (YamlUtil.DeserializeYaml<CopyJsonContainer>(text) is not { } copied || TypeNames.Create<BaseBulletProperty>(copied.typeName) is not { } bullet)
                return null;

            RecordJson.Designs.Fill(bullet, copied.values);
            return bullet;
        }
        catch (BadDataException)
        {
            return null;
        }
    }

    private static void Toast(string key) => GameDialog.ShowToast(LocalizationManager.Get(key));

    private readonly record struct AmmoType(string localizationKey, Func<BaseBulletProperty> create, bool endsGroup);
}
