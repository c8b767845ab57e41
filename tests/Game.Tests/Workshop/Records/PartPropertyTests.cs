/*
 * Checks the value records behind the workshop's inspector: how numbers are held in a range, when
 * a value counts as changed, how records are written to text and read back, and which rows are
 * shown. The tests work directly on records, without starting a game. A property pairs a value
 * with an isEnabled switch; writing to the value field stores the number as it is, whereas
 * SetValue applies the range.
 */
using Vantrel.Core;
using Vantrel.Core.Data;
using Vantrel.Engine;
using Xunit;

namespace Vantrel.Tests;

public sealed class PartPropertyTests
{
    /// <summary>
    /// Runs once, before the first test instance is created, so the types of this assembly are
    /// registered before a test reads a record that names its type.
    /// </summary>
    static PartPropertyTests() => TypeNames.AddAll(typeof(GameStart).Assembly);

    /// <summary>
    /// A range of 0 to 0 means no limit, so 5000 stays. Between 0.1 and 10, 0 becomes 0.1 and 12
    /// becomes 10. NaN and infinity are refused, and the 3 from the constructor remains.
    /// </summary>
    [Theory]
    [InlineData(0f, 0f, 5000f, 5000f)]
    [InlineData(0.1f, 10f, 0f, 0.1f)]
    [InlineData(0.1f, 10f, 12f, 10f)]
    [InlineData(0.1f, 10f, float.NaN, 3f)]
    [InlineData(0f, 0f, float.PositiveInfinity, 3f)]
    public void A_number_stays_within_its_range(float min, float max, float set, float expected)
    {
        var property = new FloatClampToggleableProperty(3);
        property.SetRange(min, max);
        property.SetValue(set);
        Assert.Equal(expected, property.GetValue());
    }

    /// <summary>
    /// The flag decides what 0 to 0 means: without it 3 stays 3, with it 3 becomes 0. A maximum
    /// below the minimum must not throw, as Math.Clamp would: with 0 and -1, a value of -5 ends at
    /// the minimum 0 and a value of 7 at the maximum -1.
    /// </summary>
    [Theory]
    [InlineData(0, 0, false, 3, 3)]
    [InlineData(0, 0, true, 3, 0)]
    [InlineData(0, -1, true, -5, 0)]
    [InlineData(0, -1, false, 7, -1)]
    [InlineData(0, int.MaxValue, false, -1, 0)]
    public void A_whole_number_stays_within_its_range(int min, int max, bool isClamped, int set, int expected)
    {
        var property = new IntClampToggleableProperty();
        property.SetRange(min, max, isClamped);
        property.SetValue(set);
        Assert.Equal(expected, property.GetValue());
    }

    [Fact]
    public void What_a_file_says_is_held_within_the_range()
    {
        // The initialisers write to the value fields, as reading a file does, so no limit has been
        // applied before SetPropertyRange.
        var shell = new ExplosionBulletProperty { damage = { value = -5 }, explosionRange = { value = 3000 }, mass = { value = float.PositiveInfinity } };
        shell.SetPropertyRange();
        // Infinite mass comes out as 0.01 and not as some large number.
        Assert.Equal((1, 100f, 0.01f), (shell.damage.GetValue(), shell.explosionRange.GetValue(), shell.mass.GetValue()));
        // A plain whole number has a ceiling too, though no range was set on it.
        Assert.Equal(10_000, new IntToggleableProperty(2_000_000_000).GetValue());
    }

    [Fact]
    public void Only_what_takes_effect_counts_as_a_change()
    {
        var part = new IntToggleableProperty(300);
        var edited = new IntToggleableProperty(500);
        // 500 differs from 300, but a value that is switched off has no effect and so is no
        // change.
        Assert.False(edited.IsModifiedFrom(part));

        edited.isEnabled = true;
        Assert.True(edited.IsModifiedFrom(part));

        // Copies the switch as well as the number; with the number alone, the value would still be
        // enabled.
        edited.ResetFrom(part);
        Assert.Equal((300, false), (edited.value, edited.isEnabled));
    }

    [Fact]
    public void A_gun_comes_back_from_its_text_with_shells_and_ranges()
    {
        var gun = new DIYUserCustomizeGunProperty();
        gun.ReloadTime.isEnabled = true;
        gun.ffPointOffset.SetValue(new SerializeVector3(0, 0.5f, 1));
        gun.drumReloadTimes.SetValue([new FloatClampToggleableProperty(4), new FloatClampToggleableProperty(9)]);
        gun.bulletPropertyWrapper.value.AddRange([new HEATBulletProperty(), new VTATGMBulletProperty { damage = new ShortClampToggleableProperty(321) }]);
        string json = RecordJson.Designs.Write(gun);

        // Only the switch was set above, so 8.0 is the gun's own default. The fragment also fixes
        // the compact form, without spaces.
        Assert.Contains("""
            "ReloadTime":{"isEnabled":true,"value":8.0}
            """, json);
        // The type name comes first in a shell, with the short assembly name. It tells the reader
        // which shell class to create.
        Assert.Contains("""
            {"$type":"Vantrel.Core.Data.HEATBulletProperty, Core","bulletVfxType":{"isEnabled":false,"value":0}
            """, json);
        Assert.DoesNotContain("Label", json);
        Assert.DoesNotContain("help", json);

        // Fill writes into an existing record. SetPropertyInfos follows, and the second text must
        // equal the first, so whatever it attaches to the record stays out of the file.
        var read = new DIYUserCustomizeGunProperty();
        RecordJson.Designs.Fill(read, json);
        read.SetPropertyInfos();
        Assert.Equal(json, RecordJson.Designs.Write(read));
        Assert.Equal([4f, 9f], read.drumReloadTimes.value.Select(static time => time.value));

        read.drumReloadTimes.AddProperty();
        Assert.Equal(5, read.drumReloadTimes.value[^1].value);

        BaseBulletProperty missile = read.bulletPropertyWrapper.value[1];
        Assert.Equal(321, Assert.IsType<VTATGMBulletProperty>(missile).damage.value);
        // The range holds for a shell that was created while reading, too: 0 is raised to 1.
        missile.damage.SetValue(0);
        Assert.Equal(1, missile.damage.value);
    }

    /// <summary>
    /// The first shell names a type that is no shell, the second names none, and the third text has
    /// a word where a number belongs. The name stands before the fault in all three, so it is
    /// already read when the exception comes; the ammunition count keeps its default of 30 and no
    /// shell is added.
    /// </summary>
    [Theory]
    [InlineData("""{"name":{"value":"x"},"bulletPropertyWrapper":{"value":[{"$type":"Vantrel.Core.Data.DIYUserCustomizeGunProperty, Core"}]}}""")]
    [InlineData("""{"name":{"value":"x"},"bulletPropertyWrapper":{"value":[{"damage":{"value":5}}]}}""")]
    [InlineData("""{"name":{"value":"x"},"AmmoCount":{"value":"many"}}""")]
    public void A_text_that_does_not_fit_leaves_what_was_read_before(string json)
    {
        var gun = new DIYUserCustomizeGunProperty();
        Assert.Throws<BadDataException>(() => RecordJson.Designs.Fill(gun, json));
        Assert.Equal(("x", 30, 0), (gun.name.value, gun.AmmoCount.value, gun.bulletPropertyWrapper.value.Count));
    }

    [Fact]
    public void Each_row_of_the_inspector_finds_its_value()
    {
        DIYUserCustomizeBaseProperty[] records =
        [
            new DIYUserCustomizeGunProperty(), new DIYUserCustomizeTurretProperty(), new DIYUserCustomizeTurretActionProperty(), new DIYUserCustomizeSightProperty(),
            new DIYUserCustomizeHullProperty(), new DIYUserCustomizeTrailerProperty(), new DIYUserCustomizeRotatorProperty(), new DIYUserCustomizeItemProperty(),
            new DIYUserCustomizeThirdPartyProperty(), new DIYUserCustomizePlyformProperty(3)
        ];
        // GetField answers null for an unknown name instead of throwing, so a row without a value
        // would otherwise show up only in the inspector.
        Assert.All(records, static record => Assert.All(record.GetEditableFields(true), field => Assert.NotNull(record.GetField(field))));
        Assert.Null(records[0].GetField("nothing"));
    }

    [Fact]
    public void Rows_follow_the_choices_of_the_player()
    {
        var gun = new DIYUserCustomizeGunProperty();
        // The multiplier is offered while the gun has no shells of its own. One shell removes the
        // row, even when all fields are asked for.
        Assert.Contains("FirePowerMultiplier", gun.GetEditableFields(false));
        gun.bulletPropertyWrapper.value.Add(new SmokeBulletProperty());
        Assert.DoesNotContain("FirePowerMultiplier", gun.GetEditableFields(true));
        gun.isOverrideInRangeFireAngle.isEnabled = true;
        Assert.DoesNotContain("rangeFireAngle", gun.GetEditableFields(false));
        gun.fireState.SetValue(FireState.Energy);
        Assert.Equal("isInRangeFire", gun.GetEditableFields(false)[^1]);

        var mesh = new DIYUserCustomizePlyformProperty(1);
        mesh.meshType.SetValue(EMeshType.HitBox);
        mesh.hitBoxType.SetValue(HitBox.EHitBoxType.ReactiveArmor);
        // The last row depends on two choices in turn: the mesh has to be a hit box, and the hit
        // box has to be reactive armour.
        Assert.Equal("hitBoxReactiveMaxProtectPenetration", mesh.GetEditableFields(false)[^1]);
        Assert.DoesNotContain("materialPreset", mesh.GetEditableFields(true));
    }

    [Fact]
    public void Only_a_hull_on_tracks_or_wheels_obeys_the_values_of_a_drive()
    {
        // One rule serves both hulls, so only isShip can make the difference. For a boat, the row
        // has to be missing and the 120 must not reach the drive.
        var rule = new DIYUserDefined.Rule();
        rule.SetCustomProperties(new DIYUserCustomizeHullProperty { maxSpeed = new FloatToggleableProperty(120) { isEnabled = true } });
        foreach (bool isBoat in (bool[])[false, true])
        {
            var hull = new DIYHullData { ShipControllerParameter = { isShip = isBoat } };
            Assert.Equal(!isBoat, hull.CreateDefaultProperty().GetEditableFields(isAllFields: false).Contains(nameof(DIYUserCustomizeHullProperty.maxSpeed)));
            Assert.Equal(!isBoat, hull.GetTrackParameter(rule, null!).maxSpeed == 120);
        }
    }

    [Fact]
    public void The_inspectors_switches_become_the_roles_of_a_man()
    {
        var hull = new DIYUserCustomizeHullProperty { internalModuleProperties = [new InternalModuleProperty { overrideCrewTypes = [ECrewType.Commander] }, new InternalModuleProperty { isOverrideCrewTypes = new ToggleProperty(true) }] };
        // The keys are module indexes. Key 7 has no module and must be passed over, and module 0
        // has no entry, so it keeps its commander.
        var inspector = new VehicleDIYInspectorProperty { crewProperties = { [1] = new VehicleDIYCrewProperty(), [7] = new VehicleDIYCrewProperty() } };
        inspector.crewProperties[1].gunner.isEnabled = true;
        inspector.crewProperties[1].driver.isEnabled = true;
        hull.PostCheckProperties(inspector, out _);
        Assert.Equal([ECrewType.Commander], hull.internalModuleProperties[0].overrideCrewTypes);
        // The gunner was switched on first, yet the driver comes first: the order of the roles
        // does not follow the order of the clicks.
        Assert.Equal([ECrewType.Driver, ECrewType.Gunner], hull.internalModuleProperties[1].overrideCrewTypes);
    }
}
