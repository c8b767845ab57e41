/*
 * Assembles vehicles from designs and compares written descriptions of them, to show what changed
 * part values do to the result. Build makes a design for a hull, Assemble runs the creation to its
 * end, and Describe lists the vehicle's numbers and model nodes as strings. Switched and Switch
 * make the values that are put on the rules between two assemblies. Each later assembly is given
 * the bindings of the one before, so the calls must follow each other in that order.
 */
using System.Collections;
using System.Globalization;
using System.Numerics;
using System.Reflection;
using Vantrel.Core;
using Vantrel.Core.Data;
using Vantrel.Engine;
using Vantrel.Tests.Assets;
using Xunit;

namespace Vantrel.Tests.Workshop;

/// <summary>The rows of the inspector, and what they change on a vehicle.</summary>
public sealed class PartRowsTests : IDisposable
{
    /// <summary>
    /// Fields walks public instance fields alone, so a number held in a property or a private field
    /// is not compared.
    /// </summary>
    private static readonly BindingFlags Own = BindingFlags.Instance | BindingFlags.Public;

    private readonly TestField _field = new();

    public void Dispose() => _field.Dispose();

    /// <summary>Tests the rows for numbers and choices.</summary>
    [Fact]
    public void To_switch_a_row_on_and_off_changes_nothing_on_the_vehicle()
    {
        string[] hulls = [.. DIYDataManager.Instance.datas.Where(static part => part.GetDataType() == DIYDataEnum.Hull).Select(static part => part.Name)];
        // A catalogue that failed to load would otherwise let the loop pass without checking a
        // single hull.
        Assert.True(hulls.Length > 30);
        foreach (string hull in hulls)
        {
            DIYUserDefined design = Build(hull);
            DIYVehicle vehicle = Assemble(design, null);
            string[] untouched = [.. Describe(vehicle)];
            foreach (bool isOff in new[] { false, true })
            {
                // The first pass switches the rows on with their usual values, the second changes
                // them and switches them off. Both start from new default values, so the second
                // does not build on the first.
                foreach (DIYRuntimeBindingData part in vehicle.Bindings)
                    part.rule.SetCustomProperties(Switched(part.baseData, isOff));
                vehicle = Assemble(design, vehicle.Bindings);
                Assert.Equal(untouched, Describe(vehicle));
            }

            // All hulls share one field, so the vehicle has to go before the next one is
            // assembled.
            vehicle.Instance.DestroyNow();
        }

        Assert.Empty(_field.Game.Errors);
    }

    [Fact]
    public void The_name_over_a_man_says_what_he_is_now()
    {
        DesignBuilder tank = DesignBuilder.Tank("t34_85");
        DIYUserDefined.Rule man = tank.Add("item-crewman", tank[DIYDataEnum.Hull]);
        DIYVehicle vehicle = Assemble(tank.Design, null);
        string before = Assert.Single(VehicleDIYFloatingTextComponent.Visible).text;
        var module = new InternalModuleProperty { isOverrideCrewTypes = new ToggleProperty(true), overrideCrewTypes = [ECrewType.Driver] };
        // Set starts from the defaults, so this module is the only one in the list.
        DesignBuilder.Set<DIYUserCustomizeItemProperty>(man, values => values.internalModuleProperties = [module]);
        vehicle = Assemble(tank.Design, vehicle.Bindings);
        Assert.NotEqual(before, Assert.Single(VehicleDIYFloatingTextComponent.Visible).text);

        module.hidden = new ToggleProperty(true);
        // The rule is given its values again after the module has changed, and the next assembly
        // must then show no name at all.
        DesignBuilder.Set<DIYUserCustomizeItemProperty>(man, values => values.internalModuleProperties = [module]);
        Assemble(tank.Design, vehicle.Bindings);
        Assert.Empty(VehicleDIYFloatingTextComponent.Visible);
    }

    /// <summary>A design with the parts of one vehicle. The running gear carries all parts that belong to no vehicle.</summary>
    private static DIYUserDefined Build(string hull)
    {
        // Cuts the last five characters, so "t34_85-hull" becomes "t34_85". The name "chassis"
        // becomes "ch", and as long as no "ch-turret" exists it goes on to the branch for a lone
        // hull.
        string tank = hull[..^"-hull".Length];
        if (DIYDataManager.Instance.datas.Exists(part => part.Name == $"{tank}-turret"))
            return DesignBuilder.Tank(tank).Design;

        var builder = new DesignBuilder();
        DIYUserDefined.Rule root = builder.Add(hull, null, isMain: true);
        if (hull == "chassis")
        {
            foreach (DIYBaseData part in DIYDataManager.Instance.datas.Where(static part => part.GetDataType() == DIYDataEnum.Item || part.Name.StartsWith("item-", StringComparison.Ordinal)))
                builder.Add(part.Name, root);
        }

        return builder.Design;
    }

    /// <summary>
    /// The bindings are null for a first assembly. Later calls pass those of the vehicle that is to
    /// be replaced.
    /// </summary>
    private DIYVehicle Assemble(DIYUserDefined design, DIYRuntimeBindingData[]? before)
    {
        DIYVehicle vehicle = _field.Game.ResultOf(DIYCreateVehicleUtil.AsyncCreateVehicle(design, before, isBindComponents: false, isAsyncNextframe: false))!;

        // Objects of the last assembly are removed at the end of the frame.
        _field.Game.Run(0.02f);
        return vehicle;
    }

    /// <param name="part">The part that the values belong to.</param>
    /// <param name="isOff">Whether they have been changed and switched off again.</param>
    private static DIYUserCustomizeBaseProperty Switched(DIYBaseData part, bool isOff)
    {
        // Two separate sets of defaults are needed: one is changed and returned, the other stays
        // as it is and supplies the usual value of each row.
        DIYUserCustomizeBaseProperty values = part.CreateDefaultProperty(), own = part.CreateDefaultProperty();
        values.SetPropertyInfos();
        foreach (string field in values.GetEditableFields(isAllFields: false))
        {
            (object? row, object? usual) = (values.GetField(field), own.GetField(field));
            // A list of times has a switch for each entry, so its entries are switched one by one
            // against those of the default list. For a single row, dynamic finds the T of Switch
            // at run time, since the field is known only by name.
            if (row is FloatListClampProperty times)
                times.value.ForEach(time => Switch(time, ((FloatListClampProperty)usual!).value[times.value.IndexOf(time)], isOff));
            else if (row is IToggleableProperty and not ToggleProperty and not Vector3Property and not BulletPropertyWrapper)
                Switch((dynamic)row, (dynamic)usual!, isOff);
        }

        return values;
    }

    /// <summary>
    /// Switches a row on with its usual value. If isOff is set, it then stores another value and
    /// switches the row off, so the test can tell whether that value still has an effect.
    /// </summary>
    private static void Switch<T>(ToggleableProperty<T> row, ToggleableProperty<T> own, bool isOff) where T : struct
    {
        row.Switch(true, own);
        if (!isOff)
            return;

        // A float of 3 becomes 7, an int of 10 becomes 6, and a choice of 0 becomes 1 while any
        // other becomes 0. The arms are boxed with their own types, which the cast to T requires.
        // A row of another type throws, so that it is not skipped unnoticed.
        row.SetValue((T)(object)(row.GetValue() switch
        {
            float number => number * 2 + 1,
            int number => number / 2 + 1,
            Enum choice => Enum.ToObject(typeof(T), Convert.ToInt32(choice, CultureInfo.InvariantCulture) == 0 ? 1 : 0),
            var other => throw new NotSupportedException($"{other}")
        }));
        row.Switch(false, own);
    }

    /// <summary>The vehicle's numbers, and the armour, modules and wheels of its model.</summary>
    private static IEnumerable<string> Describe(DIYVehicle vehicle)
    {
        foreach (string number in Fields("", vehicle.TextData, []))
            yield return number;

        // Inactive nodes are included, and their state is part of the text, so a node that is
        // merely hidden or shown also counts as a difference.
        IEnumerable<SceneComponent> nodes = vehicle.Instance.Collect<SceneComponent>(inactive: true)
            .Where(static node => node is HitBox or InternalModule or WheelCollider or DIYProceduralWheelComponent);
        // Positions are rounded to a thousandth, so 1.2344 is written as 1234 and tiny float
        // errors do not matter. The ordinal sort makes the order in which nodes are found
        // irrelevant.
        foreach (string node in nodes.Select(static node => node switch
        {
            HitBox plate => $"plate {plate.Armor} {plate.IsOverrideAntiHEATArmor} {plate.AntiHEATArmor} {plate.hitBoxType}",
            InternalModule module => $"module {module.GetModuleName()} {module.HitPoint} {module.internalArmor}",
            WheelCollider wheel => $"wheel {wheel.Radius} {wheel.SuspensionSpring}",
            _ => "seen wheel"
        } + $" {node.Object.Active} at {Vector3.Round(node.Transform.Position * 1000)}").Order(StringComparer.Ordinal))
            yield return node;
    }

    /// <summary>
    /// Turns a value into lines such as ".a[0].b: 5" by descending through its fields. The order of
    /// the arms matters: a string is also an IEnumerable and must be caught before it is split into
    /// characters. Engine objects other than a RecordAsset are left out, and the set of seen
    /// objects ends cycles.
    /// </summary>
    private static IEnumerable<string> Fields(string path, object? value, HashSet<object> seen) => value switch
    {
        null or string or IFormattable or bool => [$"{path}: {value}"],
        IEnumerable list => list.Cast<object?>().SelectMany((item, number) => Fields($"{path}[{number}]", item, seen)),
        EngineObject and not RecordAsset => [],
        _ when !value.GetType().IsValueType && !seen.Add(value) => [],
        _ => value.GetType().GetFields(Own).SelectMany(field => Fields($"{path}.{field.Name}", field.GetValue(value), seen))
    };
}
