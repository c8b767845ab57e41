using System.Diagnostics.CodeAnalysis;
using Vantrel.Core.GameMode;
using Vantrel.Core.GameMode.VehicleDIY;

namespace Vantrel.Core.VehicleWorkshop;

/// <summary>Items of a part: shells, tyres, modules and plates. Shells are also edited here.</summary>
public static partial class VehicleDIYSubObjects
{
    /// <summary>Gets the part's properties. For an unmodified part they are new, and are stored with the first change.</summary>
    public static bool TryGetProperties(DIYUserDefined.Rule? rule, [NotNullWhen(true)] out DIYUserCustomizeBaseProperty? properties)
    {
        properties = null;
        if (rule is null)
            return false;
        if (rule.GetCustomProperties(out properties))
            return true;

        properties = DIYDataManager.Instance.GetData(rule.itemGuid)?.CreateDefaultProperty();
        properties?.SetPropertyInfos();
        return properties is not null;
    }

    /// <summary>Shells of the part; null if it cannot have any.</summary>
    public static List<BaseBulletProperty>? GetAmmo(DIYUserCustomizeBaseProperty? properties) => Fields<BulletPropertyWrapper>(properties).FirstOrDefault()?.value;

    /// <summary>Tyres of the part; null if it cannot have any.</summary>
    public static List<TireProperty>? GetTires(DIYUserCustomizeBaseProperty? properties) => Fields<List<TireProperty>>(properties).FirstOrDefault();

    public static string GetAmmoName(BaseBulletProperty bullet, int index)
    {
        string fuse = bullet is VTExplosionBulletProperty or VTATGMBulletProperty ? "VT-" : "", kind = $"{index + 1} {fuse}{LocalizationManager.Get(bullet.GetWarHead().ToString())}";
        return string.IsNullOrEmpty(bullet.name.GetValue()) ? kind : $"{kind} {bullet.name.GetValue()}";
    }

    public static string GetTireName(int index) => $"{LocalizationManager.Get("Tire")} {index + 1}";

    /// <summary>The object of a module or a plate in the scene, or null.</summary>
    public static SceneObject? GetTarget(VehicleDIYGameMode gameMode, VehicleDIYPickedSubObject? picked)
    {
        if (picked is null || gameMode.GetBinding(picked.RuleGuid)?.reference is not { } model)
            return null;

        SceneComponent[] items = picked.Kind switch
        {
            EVehicleSubObject.Module => model.InternalModules,
            EVehicleSubObject.HitBox => model.HitBoxs,
            _ => []
        };
        return items.ElementAtOrDefault(picked.Index)?.Object;
    }

    /// <summary>Gets a part, its properties and its shells, if it can have any.</summary>
    public static bool TryGetEditable(VehicleDIYGameMode gameMode, string ruleGuid, [NotNullWhen(true)] out DIYUserDefined.Rule? rule,
        [NotNullWhen(true)] out DIYUserCustomizeBaseProperty? properties, [NotNullWhen(true)] out List<BaseBulletProperty>? ammo)
    {
        rule = gameMode.GetRule(ruleGuid);
        ammo = TryGetProperties(rule, out properties) ? GetAmmo(properties) : null;
        return rule is not null && properties is not null && ammo is not null;
    }

    /// <summary>Changes the properties as a single undo step, and notifies the panels.</summary>
    public static void Edit(VehicleDIYGameMode gameMode, DIYUserDefined.Rule rule, DIYUserCustomizeBaseProperty properties, Action change)
    {
        var command = new VehicleDIYParameterCommand([rule]);
        change();
        rule.SetCustomProperties(properties);
        command.RefreshTargetProperties();
        gameMode.ExecuteCommand(command, isReDo: false);
        gameMode.SetDirty();
        gameMode.RaiseSubObjectsChanged(rule.ruleGuid);
        gameMode.RaisePickedChanged();
    }

    private static IEnumerable<T> Fields<T>(DIYUserCustomizeBaseProperty? properties) =>
        properties is null ? [] : properties.GetEditableFields(isAllFields: false).Select(properties.GetField).OfType<T>();
}
