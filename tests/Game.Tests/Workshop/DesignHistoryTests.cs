/*
 * Runs editing commands in the workshop mode and checks the design after undo and redo, after
 * parts are added at the same time, and after mirroring. PartsHome supplies the game, the mode and
 * a few simple parts. Commands finish over several frames, so each test waits for the mode or for
 * the task before it looks at the result. The long test lets Edit choose random commands and
 * compares the texts from StateOf, while the others follow one fixed sequence.
 */
using System.Numerics;
using Vantrel.Core;
using Vantrel.Core.Data;
using Vantrel.Core.GameMode;
using Vantrel.Core.GameMode.VehicleDIY;
using Vantrel.Engine;
using Xunit;

namespace Vantrel.Tests.Workshop;

public sealed class DesignHistoryTests
{
    /// <summary>
    /// Makes 200 random steps, undoes them one by one and redoes them all. The seed fixes the
    /// sequence, so a failure can be repeated.
    /// </summary>
    [Theory]
    [InlineData(1)]
    [InlineData(2)]
    [InlineData(3)]
    public void All_edits_can_be_taken_back_and_made_again(int seed)
    {
        using var home = new PartsHome();
        VehicleDIYGameMode mode = home.Enter();
        home.BuildTank();
        var random = new Random(seed);
        var states = new List<string> { StateOf(mode) };
        // Building the tank has already left commands in the history, so steps are counted from
        // here.
        int before = mode.GetCommands().ExecutedCommands.Count;
        // The list begins with the untouched tank, so 201 states stand for 200 steps.
        while (states.Count <= 200)
        {
            Edit(mode, random);
            Settle();

            // Some commands change nothing, such as making the main part the main one, and add no step.
            if (mode.GetCommands().ExecutedCommands.Count == before + states.Count)
                states.Add(StateOf(mode));
            // If the command added no step, this proves that it left the design alone too.
            Assert.Equal(states[^1], StateOf(mode));
        }

        // Compares before each undo, from the newest state down, so the first step that is not
        // taken back exactly is the one that fails.
        for (int i = states.Count - 1; i > 0; i--)
        {
            Assert.Equal(states[i], StateOf(mode));
            mode.RollCommand();
            Settle();
        }

        Assert.Equal(states[0], StateOf(mode));
        // There is one redo fewer than there are states, because the first state was not made by a
        // step. Only the final state is compared.
        for (int i = 1; i < states.Count; i++)
            Redo();
        Assert.Equal(states[^1], StateOf(mode));
        // Equal texts show that the rules are back, and this shows that the assembled vehicle has
        // one binding for each of them.
        Assert.Equal(mode.GetRules().Count, mode.bindings.Length);
        Assert.Empty(home.Game.Errors);

        void Redo()
        {
            mode.ReDoCommand();
            Settle();
        }

        // The next command must not start while the last one is still at work, or the state would
        // be read halfway.
        void Settle() => home.Game.RunUntil(() => !mode.IsBusy, atMostSeconds: 20);
    }

    [Fact]
    public void Undo_touches_only_what_its_command_has_changed()
    {
        using var home = new PartsHome();
        VehicleDIYGameMode mode = home.Enter();
        home.BuildTank();
        // The gun is the part that was added last, which the third undo below relies on.
        DIYUserDefined.Rule gun = mode.GetRules()[^1];

        // Moves the gun and sets its dispersion by commands, then changes its name and mesh without one.
        Assert.True(home.Ask(mode.SetRuleTransformAsync(gun.ruleGuid, Vector3.UnitX, null, null)).Ok);
        Assert.True(home.Ask(mode.SetRulePropertiesAsync(gun.ruleGuid, """{"dispersion": {"isEnabled": true, "value": 3.0}}""")).Ok);
        Assert.True(VehicleDIYGameMode.TryMaterializeProperties(gun, out DIYUserCustomizeBaseProperty? values, out _));
        ((DIYUserCustomizeGunProperty)values).name.SetValue("Long Tom");
        gun.SetCustomProperties(values);
        gun.SetCustomBuffer([1, 2, 3]);

        // The first undo takes back the dispersion, the second the move. The name and the mesh
        // belong to neither command and must survive both.
        home.Ask(mode.UndoAsync());
        home.Ask(mode.UndoAsync());
        Assert.Equal((SerializeVector3.Zero, "Long Tom", true), (gun.deltaPos, gun.GetName(), gun.TryGetCustomBuffer(out _)));
        Assert.True(gun.GetCustomProperties(out DIYUserCustomizeGunProperty? now));
        Assert.False(now.dispersion.isEnabled);

        // One more undo removes the gun itself, and the redos restore it with all changes.
        home.Ask(mode.UndoAsync());
        // The GUID must no longer be found, so the gun has left the design and is not merely
        // hidden.
        Assert.Null(mode.GetRule(gun.ruleGuid));
        // Three redos add the gun, move it and set its dispersion, in the order in which it was
        // first done.
        for (int i = 0; i < 3; i++)
            home.Ask(mode.RedoAsync());
        // The rule is looked up again by its GUID, because the restored one need not be the same
        // object. Its name was set after the gun was added, so the undo must have kept the gun as
        // it was when it was removed.
        DIYUserDefined.Rule again = mode.GetRule(gun.ruleGuid)!;
        Assert.Equal((new SerializeVector3(1, 0, 0), "Long Tom"), (again.deltaPos, again.GetName()));
        Assert.True(again.GetCustomProperties(out now));
        Assert.True(now.dispersion.isEnabled);
        Assert.Empty(home.Game.Errors);
    }

    [Fact]
    public void Parts_that_are_added_at_once_are_told_apart()
    {
        using var home = new PartsHome();
        VehicleDIYGameMode mode = home.Enter();
        string hull = home.Equip(PartsHome.Hull);
        // Both requests start before either is awaited. WhenAll returns the answers in the order
        // of the tasks, so slot 2 comes first whichever finishes first.
        WorkshopOpResult[] answers = home.Ask(Task.WhenAll(new[] { 2, 1 }.Select(slot => mode.EquipAsync(PartsHome.Item, hull, slot, isMain: false))));
        // Each answer has to contain the GUID of its own part. Single throws if a message fits no
        // rule or more than one.
        Assert.Equal([2, 1], answers.Select(answer => mode.GetRules().Single(rule => answer.Message.Contains(rule.ruleGuid)).targetSlotIndex));
    }

    /// <summary>
    /// The part is turned by 10, 20 and 30 degrees. Mirroring keeps the angle about the chosen axis
    /// and reverses the other two, so on the X axis 20 becomes 340 and 30 becomes 330.
    /// </summary>
    [Theory]
    [InlineData(ESymmetryAxis.XAxis, 10, 340, 330)]
    [InlineData(ESymmetryAxis.YAxis, 350, 20, 330)]
    [InlineData(ESymmetryAxis.ZAxis, 350, 340, 30)]
    public void A_mirrored_part_is_turned_the_other_way(ESymmetryAxis axis, float x, float y, float z)
    {
        using var home = new PartsHome();
        VehicleDIYGameMode mode = home.Enter();
        string hull = home.Equip(PartsHome.Hull);
        DIYUserDefined.Rule item = mode.GetRule(home.Equip(PartsHome.Item, hull))!;
        (item.deltaPos, item.localEulerAngles) = (new SerializeVector3(1, 2, 3), new SerializeVector3(10, 20, 30));
        mode.ExecuteCommand(new VehicleDIYSymmetryCommand(axis, item), isReDo: false);
        home.Game.RunUntil(() => !mode.IsBusy, atMostSeconds: 20);

        DIYUserDefined.Rule mirrored = mode.GetRules()[^1];
        // The angles are compared as plain numbers, so they must come out between 0 and 360: a
        // result of -20 would fail where 340 is expected.
        Assert.InRange(Vector3.Distance(mirrored.localEulerAngles.ToVector3(), new Vector3(x, y, z)), 0, 0.01f);
        // The number of the axis also serves as the index of the vector's component, so on the X
        // axis a position of 1 must become -1.
        Assert.Equal(-item.deltaPos.ToVector3()[(int)axis], mirrored.deltaPos.ToVector3()[(int)axis]);
        Assert.Equal((item.parentRuleGuid, item.targetSlotIndex, SerializeVector3.One), (mirrored.parentRuleGuid, mirrored.targetSlotIndex, mirrored.scaleSize));
    }

    /// <summary>Without the mirroring, a copy of a skirt would lie within the first one.</summary>
    [Fact]
    public void A_part_at_one_side_of_a_hull_is_mirrored_to_the_other()
    {
        using var home = new PartsHome();
        VehicleDIYGameMode mode = home.Enter();
        // DesignBuilder.Part throws for an unknown name, so the catalogue must contain the hull
        // before it is asked.
        home.Game.RunUntil(static () => DIYDataManager.Instance.datas.Exists(static part => part.Name == "t34_85-hull"), atMostSeconds: 30);
        DIYBaseReference hull = mode.GetBinding(home.Equip(DesignBuilder.Part("t34_85-hull").itemGUID))!.reference!;
        DIYUserDefined.Rule item = mode.GetRule(home.Equip(PartsHome.Item, mode.GetRules()[0].ruleGuid, slot: 2))!;
        mode.ExecuteCommand(new VehicleDIYSymmetryCommand(ESymmetryAxis.XAxis, item), isReDo: false);
        home.Game.RunUntil(() => !mode.IsBusy, atMostSeconds: 20);
        // Positions are taken in the hull's own space, where X tells the sides apart wherever the
        // vehicle stands. Skipping the hull leaves the part and then its copy.
        float[] sides = [.. mode.GetRules().Skip(1).Select(rule => hull.Transform.ToLocal(mode.GetBinding(rule.ruleGuid)!.instanceObject!.Transform.Position).X)];
        // The part must lie clearly off the centre, because at zero it would equal its own mirror
        // image and the next check would prove nothing.
        Assert.InRange(sides[0], 0.5f, 2);
        Assert.Equal(-sides[0], sides[1], 1e-3f);
    }

    /// <summary>The design's rules sorted by GUID, since undo may restore parts in another order.</summary>
    private static string StateOf(VehicleDIYGameMode mode) =>
        string.Join("\n", mode.GetRules().OrderBy(static rule => rule.ruleGuid, StringComparer.Ordinal).Select(static rule => RecordJson.Write(rule)));

    /// <summary>
    /// Makes one random edit. The caller has to wait until the mode is no longer busy, and has to
    /// allow for a command that adds no step.
    /// </summary>
    private static void Edit(VehicleDIYGameMode mode, Random random)
    {
        List<DIYUserDefined.Rule> rules = mode.GetRules();
        // The first rule is the hull. It is left out here so that it is not deleted, cut or
        // copied.
        DIYUserDefined.Rule[] fittings = [.. rules.Skip(1)];
        DIYUserDefined.Rule any = rules[random.Next(rules.Count)], target = rules[random.Next(rules.Count)];
        // Fewer than four rules force an added part and more than 40 force a deletion, which keeps
        // the design between too small to edit and too large to be quick. Otherwise each of the
        // eight kinds is equally likely.
        int slot = random.Next(2), kind = fittings.Length == 0 || rules.Count < 4 ? 0 : rules.Count > 40 ? 1 : random.Next(8);
        DIYUserDefined.Rule fitting = fittings.Length > 0 ? fittings[random.Next(fittings.Length)] : any;
        switch (kind)
        {
            case 1:
                // The two can be the same part, or one can carry the other, so the command also
                // meets doubled and nested targets.
                mode.ExecuteCommand(new VehicleDIYDeleteCommand(rules, [fitting, fittings[0]]), isReDo: false);
                break;
            // A part cannot be moved onto itself or onto something it carries, as that would close
            // a ring of parents. In that case the switch goes on to the default and adds a part
            // instead.
            case 2 when !Carries(mode, fitting, target):
                mode.ExecuteCommand(new VehicleDIYCutCommand([fitting], target.ruleGuid, slot), isReDo: false);
                break;
            case 3:
                mode.ExecuteCommand(new VehicleDIYDuplicateCommand(mode.CurUserDefined.Get(), [fitting], target.ruleGuid, slot), isReDo: false);
                break;
            case 4:
                mode.ExecuteCommand(new VehicleDIYSymmetryCommand((ESymmetryAxis)random.Next(3), fitting), isReDo: false);
                break;
            case 5:
                mode.ExecuteCommand(new VehicleDIYSetAsMainCommand(rules, fitting.ruleGuid), isReDo: false);
                break;
            case 6 or 7:
                // The command is made before the values change and refreshed after, so that it
                // knows both sides of the edit. A rule that was picked twice is listed once.
                var change = new VehicleDIYParameterCommand([any, .. any == fitting ? (DIYUserDefined.Rule[])[] : [fitting]]);
                any.deltaPos = new SerializeVector3(random.NextSingle(), random.NextSingle(), 0);
                if (kind == 7 && VehicleDIYGameMode.TryMaterializeProperties(fitting, out DIYUserCustomizeBaseProperty? values, out _))
                {
                    // The letter outside ASCII makes sure that names survive being written and
                    // read again.
                    values.name.SetValue($"Part {random.Next(5)} ü");
                    fitting.SetCustomProperties(values);
                }

                change.RefreshTargetProperties();
                mode.ExecuteCommand(change, isReDo: false);
                break;
            default:
                // Reached by kind 0, and by kind 2 when the move is not possible.
                mode.ExecuteCommand(new VehicleDIYEquipCommand(new[] { PartsHome.Item, PartsHome.Turret, PartsHome.Gun }[random.Next(3)], target.ruleGuid, slot, isMain: false), isReDo: false);
                break;
        }
    }

    /// <summary>
    /// The root is included, so a part also counts as carrying itself.
    /// </summary>
    private static bool Carries(VehicleDIYGameMode mode, DIYUserDefined.Rule part, DIYUserDefined.Rule other) =>
        mode.CurUserDefined.Get().GetNestedChildrenRules(isRootIncluded: true, part.ruleGuid).Contains(other);
}
