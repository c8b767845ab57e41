/*
 * Puts random designs through the whole way of a player's vehicle: load into the workshop, save,
 * read back from the file, test drive and return. Build picks a hull, a turret, a gun and six more
 * parts, then Change puts extreme values into some of their properties. One seeded Random makes
 * all the choices, so a failing seed can be repeated, and any additional draw shifts the ones
 * after it. A test passes if the saved rules match the loaded ones and the log holds no errors
 * except two expected kinds.
 */
using System.Collections;
using System.Numerics;
using System.Reflection;
using Vantrel.Core;
using Vantrel.Core.Data;
using Vantrel.Core.GameMode;
using Vantrel.Engine;
using Vantrel.Tests.Assets;
using Vantrel.Tests.UI.Framework;
using Xunit;

namespace Vantrel.Tests.Workshop;

/// <summary>Random parts on random hulls, with absurd values.</summary>
public sealed class AnyDesignTests
{
    /// <summary>
    /// Zero, signs, a tiny fraction and the far ends of the number range. As a float, int.MaxValue
    /// rounds up to 2147483648.
    /// </summary>
    private static readonly float[] Limits = [0, -1, 1, 0.001f, 1e9f, -1e9f, int.MaxValue, int.MinValue];

    [Theory, InlineData(1), InlineData(2), InlineData(3)]
    public void What_a_player_has_built_is_kept_and_can_fight(int seed)
    {
        using var home = new PartsHome();
        VehicleDIYGameMode mode = home.Enter();
        // The parts to choose from must include the mesh parts, so the draw waits until one of
        // them is known.
        home.Game.RunUntil(static () => DIYDataManager.Instance.HasGuid(MeshPartTests.Holder), atMostSeconds: 30);
        var dice = new Random(seed);
        // The four designs share the dice and so differ, and each one overwrites the saved vehicle
        // of the one before.
        for (int i = 0; i < 4; i++)
        {
            home.Game.RunUntilCompleted(mode.AsyncLoadNewUserDefined(Build(dice)));
            Assert.True(home.Ask(mode.SaveVehicleAsync("Any", overwrite: true, thumbnail: false)).Ok);
            string path = UserDIYDataManager.Instance.GetYamlVehicleInfo("Any")!.yamlFilePath;
            // Compares the file with what the mode holds now, not with what Build returned, so
            // changes made on loading don't count as a loss. Rules are compared as JSON text, by
            // value and in order.
            Assert.Equal(TextOf(mode.GetRules()), TextOf(YamlDIYVehicleInfo.ParseUserDefinedFromFile(path)!.rules));

            mode.EnterTestDrive();
            home.Game.RunUntil(static () => GameModeManager.Instance.TryGetMainPlayer(out AbstractBattlePlayer? driver) && driver.Vehicle is { IsLoaded: true }, atMostSeconds: 30);
            // Each key is held for one second with one click, so a design drives, turns, reverses
            // and gets a chance to fire in three seconds.
            foreach (Key key in (Key[])[Key.W, Key.D, Key.S])
            {
                home.Game.Hold(key);
                home.Game.Click(new Vector2(640, 300));
                home.Game.Run(1);
                home.Game.LetGo(key);
            }

            mode.ExitTestDrive();
            // The next design may only be loaded once the mode has left the test drive and
            // finished its work.
            home.Game.RunUntil(() => !mode.CurTestDrive.Get() && !mode.IsBusy, atMostSeconds: 20);

            // The log may report that the absurd values have moved the vehicle out of the world, or that an aiming mode needs tracks.
            Assert.DoesNotContain(home.Game.Errors, static error => !error.Contains("[OutOfBounds]") && !error.Contains("requires a TrackController"));
        }
    }

    private static string TextOf(List<DIYUserDefined.Rule> rules) => string.Join('\n', rules.Select(static rule => RecordJson.Write(rule)));

    /// <summary>
    /// Values are changed only after all nine parts are in place, so every rule, hull included,
    /// gets its turn.
    /// </summary>
    private static DIYUserDefined Build(Random dice)
    {
        var builder = new DesignBuilder();
        DIYUserDefined.Rule hull = Add(static part => part.GetDataType() == DIYDataEnum.Hull, on: null);
        DIYUserDefined.Rule turret = Add(static part => part is DIYTurretData, hull);
        Add(static part => part is DIYGunData, turret);
        for (int i = 0; i < 6; i++)
            Add(static part => part.GetDataType() != DIYDataEnum.Hull, builder.Design.rules[dice.Next(builder.Design.rules.Count)]);
        foreach (DIYUserDefined.Rule rule in builder.Design.rules)
            DesignBuilder.Set<DIYUserCustomizeBaseProperty>(rule, values => Change(values, dice));
        return builder.Design;

        DIYUserDefined.Rule Add(Predicate<DIYBaseData> fits, DIYUserDefined.Rule? on)
        {
            // Sorting by ordinal name makes a seed pick the same parts whatever order they were
            // loaded in. Parts without a name are left out, as the builder finds them by name.
            DIYBaseData[] parts = [.. DIYDataManager.Instance.datas.Where(part => part.Name.Length > 0 && fits(part)).OrderBy(static part => part.Name, StringComparer.Ordinal)];
            // A parent without slots can't carry anything, so the part goes onto the hull, which
            // is rule 0, at slot 0. The first three parts, hull, turret and gun, are the main
            // ones: the count is read before the part is added, so it is 0, 1 and 2 for them.
            int slots = on is null ? 1 : DIYDataManager.Instance.GetData(on.itemGuid)!.GetSlotInfos().Length;
            return builder.Add(parts[dice.Next(parts.Length)].Name, slots > 0 ? on : builder.Design.rules[0], dice.Next(Math.Max(slots, 1)), isMain: builder.Design.rules.Count < 3);
        }
    }

    /// <summary>Sets random values in some of the rows.</summary>
    private static void Change(DIYUserCustomizeBaseProperty values, Random dice)
    {
        IToggleableProperty[] rows = [.. RowsOf(values)];
        // Makes one draw for every four rows, rounded down: 10 rows give 2 draws and 3 rows give
        // none. The same row can be drawn twice, and then the later value stays.
        for (int i = 0; i < rows.Length / 4; i++)
        {
            IToggleableProperty row = rows[dice.Next(rows.Length)];
            float limit = Limits[dice.Next(Limits.Length)];
            switch (row)
            {
                case ToggleProperty choice: choice.SetValue(dice.Next(2) == 0); break;
                case ToggleableProperty<float> number: (number.isEnabled, _) = (true, Set(number, limit)); break;
                case ToggleableProperty<int> number: (number.isEnabled, _) = (true, Set(number, (int)limit)); break;
            }
        }

        // Returns a value only so that the call fits into the tuple assignments above.
        static bool Set<T>(ToggleableProperty<T> row, T value)
        {
            row.SetValue(value);
            return true;
        }
    }

    /// <summary>
    /// Reads the public instance fields, inherited ones included, so new properties join the test
    /// by themselves. Fields that are null or of another type drop out.
    /// </summary>
    private static IEnumerable<IToggleableProperty> RowsOf(object values) =>
        values.GetType().GetFields(BindingFlags.Public | BindingFlags.Instance).Select(field => field.GetValue(values)).OfType<IToggleableProperty>();
}
