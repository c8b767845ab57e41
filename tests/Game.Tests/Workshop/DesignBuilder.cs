using System.Numerics;
using Vantrel.Core;
using Vantrel.Core.Data;

namespace Vantrel.Tests.Workshop;

/// <summary>Builds designs from parts, as a player does in the workshop.</summary>
public sealed class DesignBuilder
{
    private static int _count;

    public DIYUserDefined Design { get; } = new() { definedName = $"design {++_count}", guid = Guid.NewGuid().ToString() };

    /// <summary>A hull, a turret and as many guns as the turret has slots for, which can come from different tanks.</summary>
    public static DesignBuilder Tank(string hull, string? turret = null, string? gun = null)
    {
        var builder = new DesignBuilder();
        DIYUserDefined.Rule hullRule = builder.Add($"{hull}-hull", null, isMain: true);
        DIYUserDefined.Rule turretRule = builder.Add($"{turret ?? hull}-turret", hullRule, isMain: true);
        foreach ((int slot, _) in Part($"{turret ?? hull}-turret").slotInfos.Index().Where(static slot => slot.Item.isAttachToGun))
            builder.Add($"{gun ?? turret ?? hull}-gun", turretRule, slot, isMain: slot == 0);
        return builder;
    }

    public DIYUserDefined.Rule this[DIYDataEnum kind] => Design.rules.Find(rule => DIYDataManager.Instance.GetData(rule.itemGuid)!.GetDataType() == kind)!;

    public static DIYBaseData Part(string name) =>
        DIYDataManager.Instance.datas.Find(part => part.Name == name) ?? throw new ArgumentException($"There is no part '{name}'.");

    public DIYUserDefined.Rule Add(string part, DIYUserDefined.Rule? on, int slot = 0, Vector3 offset = default, bool isMain = false)
    {
        var rule = new DIYUserDefined.Rule
        {
            ruleGuid = Guid.NewGuid().ToString(),
            itemGuid = Part(part).itemGUID,
            isMain = isMain,
            parentRuleGuid = on?.ruleGuid ?? "",
            targetSlotIndex = slot,
            deltaPos = new SerializeVector3(offset)
        };
        Design.rules.Add(rule);
        return rule;
    }

    /// <summary>Sets values of a part. All others get their defaults.</summary>
    public static void Set<T>(DIYUserDefined.Rule rule, Action<T> change) where T : DIYUserCustomizeBaseProperty
    {
        var values = (T)DIYDataManager.Instance.GetData(rule.itemGuid)!.CreateDefaultProperty();
        values.SetPropertyInfos();
        change(values);
        rule.SetCustomProperties(values);
    }

    /// <summary>Adds the design to the catalogue, and returns the GUID by which it can be spawned.</summary>
    public string Register()
    {
        VehicleInfoManager.Instance.AddPersistentDIYVehicle(VehicleInfoManager.CreateDIYVehicleInfoFromDefine(Design));
        return Design.GetLoadGuid();
    }
}
