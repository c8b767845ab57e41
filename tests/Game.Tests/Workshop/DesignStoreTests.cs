/*
 * Checks how vehicle designs are validated, saved, loaded, recovered after a crash, packaged and
 * told apart when names or GUIDs collide. Apart from two tests that use TestField, the tests
 * create a PartsHome, enter its workshop mode and build a three-part tank there where they need
 * one. Asynchronous work only advances while the game loop runs, so tasks go through home.Ask or
 * Game.RunUntil instead of being awaited. Restart begins a new game on the same files, so what is
 * found afterwards comes from disk. VehicleInfoManager.Instance and the other managers are shared
 * state and are read again through Instance after a restart.
 */
using System.IO.Compression;
using System.Text;
using Frontend.Runtime.Impl.GameImpl.Extension;
using Vantrel.Core;
using Vantrel.Core.AssetSystem;
using Vantrel.Core.Data;
using Vantrel.Core.Delegate;
using Vantrel.Core.GameMode;
using Vantrel.Core.GameMode.VehicleDIY;
using Vantrel.Engine;
using Vantrel.Server;
using Vantrel.Tests.Assets;
using Vantrel.Tests.UI.Framework;
using WorkshopNetwork.Lobby;
using Xunit;

namespace Vantrel.Tests.Workshop;

public sealed class DesignStoreTests
{
    /// <summary>"b&gt;a" is a part b that is mounted on a part a.</summary>
    [Fact]
    public void Server_and_game_agree_which_parts_make_a_vehicle()
    {
        using var home = new PartsHome();
        // The first two cases show that a part may be listed before its parent and that several
        // roots are allowed. The refused ones are a loop, a part on itself, a loop beside a sound
        // root, a repeated id, an unknown parent and an empty id. The rest pin the limits from
        // both sides: 2000 levels, 5000 parts, and an id of 257 characters that is too long.
        foreach ((string parts, bool isSound) in (ReadOnlySpan<(string, bool)>)
            [
                ("c>b a b>a", true), ("a b>a c d>c", true), ("a>b b>a", false), ("a b>b", false), ("a b>c c>b d>c", false), ("a b>a b>a", false), ("a b>c", false), ("a >a", false),
                (Tower(2000), true), (Tower(2001), false), (Heap(5000), true), (Heap(5001), false), (new string('a', 257), false)
            ])
        {
            // A name of 256 two-byte letters takes 512 bytes in UTF-8, so the sound cases also
            // show that both sides accept this length.
            var design = new DIYUserDefined
            {
                definedName = new string('Ж', 256),
                rules = [.. parts.Split(' ').Select(static part => part.Split('>')).Select(static part => new DIYUserDefined.Rule { ruleGuid = part[0], itemGuid = PartsHome.Item, parentRuleGuid = part.ElementAtOrDefault(1) ?? "" })]
            };
            // The server's half reads the design from its wire form and refuses by throwing, while
            // the game's half returns a fault or null. Both are reduced to a bool, and the parts
            // string is compared along with them so that a failure names its case.
            Exception? refusal = Record.Exception(() => DesignSummary.Read(Wire.Write(design.ToLobby("")), DesignForm.Record, EUgcType.EUgcTypeVehicle));
            Assert.Equal((parts, isSound, isSound), (parts, DesignValidator.FindFault(design) is null, refusal is null));
        }

        // Tower(3) gives "0 1>0 2>1", a single chain as deep as its number of parts. Heap(3) gives
        // "0 1 2", parts without parents, so it tests the count without any depth.
        static string Tower(int parts) => string.Join(' ', Enumerable.Range(0, parts).Select(static i => i == 0 ? "0" : $"{i}>{i - 1}"));
        static string Heap(int parts) => string.Join(' ', Enumerable.Range(0, parts));
    }

    /// <summary>A room may contain any design. A single dialog names the first missing parts and counts the others.</summary>
    [Fact]
    public void Designs_of_strangers_are_named_and_asked_about_in_few_words()
    {
        using var home = new PartsHome();
        // The name is one character over the limit, and none of the 5000 items exists. The name
        // alone must cause the exception, because the same parts are accepted once it is
        // shortened.
        var design = new DIYUserDefined { definedName = new string('x', 257), rules = [.. Enumerable.Range(0, 5000).Select(static i => new DIYUserDefined.Rule { ruleGuid = $"{i}", itemGuid = $"gone {i}" })] };
        Assert.Throws<BadDataException>(() => AccountManager.Instance.CheckUserDefine(design));
        design.definedName = "Tank";
        // The game does not know these items, so their readable names can only come from the extra
        // infos that the design carries.
        design.extraInfos = [.. design.rules.Select(static rule => new ItemExtraInfo { itemGuid = rule.itemGuid, itemName = $"Part of {rule.itemGuid}" })];
        AccountManager.OfferMissingPackages(AccountManager.Instance.CheckUserDefine(design).MismatchContents!);
        // Ten parts are named and 5000 - 10 = 4990 are counted, so the question stays at twelve
        // lines however large the design is.
        Assert.Equal(12, GameDialog.Question!.Split('\n').Length);
        Assert.Contains("Part of gone 9", GameDialog.Question);
        Assert.EndsWith(" 4990", GameDialog.Question);
        // The list now has 10,000 entries with each item twice, which must be refused as bad data.
        design.extraInfos.AddRange(design.extraInfos);
        Assert.Throws<BadDataException>(() => AccountManager.Instance.CheckUserDefine(design));
    }

    /// <summary>
    /// Names are free text, but each must lead to a usable file. The buffer on the last part shows
    /// that custom data survives the restart together with the name.
    /// </summary>
    [Fact]
    public void Designs_of_any_name_are_there_after_a_restart()
    {
        using var home = new PartsHome();
        VehicleDIYGameMode mode = home.Enter();
        home.BuildTank();
        mode.GetRules()[^1].SetCustomBuffer([.. Enumerable.Range(0, 5000).Select(static i => (byte)i)]);
        // These are a path that climbs out of its folder, a device name reserved by Windows, a
        // name of 400 bytes in UTF-8 where many file systems allow 255, characters that are
        // forbidden in file names, and a plain name.
        string[] names = ["../x", "CON", new string('Ж', 200), "a/b: \"c\"", "Tank"];
        // The pattern "is var answer" only gives the result a name inside the expression, so the
        // save runs once and both of its values are compared.
        foreach (string name in names)
            Assert.Equal(("ok saved '" + name + "'", true), home.Ask(mode.SaveVehicleAsync(name, overwrite: false, thumbnail: false)) is var answer ? (answer.Message, answer.Ok) : default);
        Assert.False(home.Ask(mode.SaveVehicleAsync("Tank", overwrite: false, thumbnail: false)).Ok);
        // Five names saved from one open design give five GUIDs, and the refused second "Tank" has
        // added no entry.
        Assert.Equal(5, UserDIYDataManager.Instance.yamlVehicleInfos.Select(static info => info.GetLoadGUID()).Distinct().Count());

        home.Restart();
        Assert.Equal(names.Order(), UserDIYDataManager.Instance.yamlVehicleInfos.Select(static info => info.GetDefinedName()).Order());
        foreach (string name in names)
        {
            VehicleInfo vehicle = VehicleInfoManager.Instance.GetVehicleInfoByName(name, checkKey: true)!;
            Assert.Contains(vehicle, VehicleInfoManager.Instance.GetAllDriveableVehicleList(ignoreModule: true));
            // The list holds only descriptions of the vehicles. The design itself is read
            // asynchronously, and its GUID must match the one in the description.
            DIYUserDefined design = home.Ask(((YamlDIYVehicleInfo)vehicle).AsyncGetUserDefined())!;
            Assert.True(design.rules[^1].TryGetCustomBuffer(out byte[]? buffer));
            Assert.Equal((3, 5000, vehicle.GetLoadGUID()), (design.rules.Count, buffer.Length, design.guid));
        }

        // The deleted file is kept, so the player can still restore it by hand.
        string path = UserDIYDataManager.Instance.GetYamlVehicleInfo("CON")!.yamlFilePath;
        UserDIYDataManager.Instance.DeleteDIYUserDefined("CON");
        Assert.Null(VehicleInfoManager.Instance.GetVehicleInfoByName("CON", checkKey: true));
        // The path had to be taken before the deletion, because the entry that knows it is gone
        // afterwards.
        Assert.Equal((false, true), (File.Exists(path), File.Exists(path + ".del")));
        Assert.Empty(home.Game.Errors);
    }

    /// <summary>
    /// The draft file is followed through three endings: restored and then saved, left undecided by
    /// leaving the workshop, and declined with the deletion either refused or confirmed.
    /// </summary>
    [Fact]
    public void What_was_open_in_a_crash_is_on_the_disk_until_it_is_saved_or_given_up()
    {
        using var home = new PartsHome();
        string draft = Path.Combine(GamePaths.Saves, "drafts", "vehicle.yaml");
        VehicleDIYGameMode mode = home.Enter();
        home.BuildTank();
        Crash(isInTheBackground: true);
        mode = home.Enter();
        Answer("DraftOfBrokenGame", static dialog => dialog.ConfirmButton);
        // Restoring runs over several frames. Waiting for three bindings and an idle mode makes
        // sure that the save below sees the whole tank.
        home.Game.RunUntil(() => mode.bindings.Length == 3 && !mode.IsBusy, atMostSeconds: 20);
        // Restoring does not use up the draft, so a second crash before the save would lose
        // nothing. Only the successful save removes it.
        Assert.True(File.Exists(draft));
        Assert.True(home.Ask(mode.SaveVehicleAsync("Phoenix", overwrite: false, thumbnail: false)).Ok);
        Assert.False(File.Exists(draft));

        // After the save there is nothing left to protect, so a new change is needed before
        // another draft can be written.
        home.Equip(PartsHome.Item, mode.GetRules()[0].ruleGuid);
        Crash(isInTheBackground: false);

        // A player who leaves the workshop is not asked about the next draft.
        string older = Path.Combine(GamePaths.Saves, "drafts", "vehicle older.yaml");
        // The copy is a second draft, so there is something left that the game could ask about
        // after the first.
        File.Copy(draft, older);
        home.Enter();
        Answer("DraftOfBrokenGame", static dialog => dialog.CancelButton);
        // The player leaves while the deletion question for the first draft is still open.
        // Answering it afterwards must not bring up the question for the second draft.
        GameModeManager.Instance.ExitGameMode();
        Answer("ConfirmDeleteItem", static dialog => dialog.CancelButton);
        Assert.False(GameDialog.IsAsking);
        File.Delete(older);

        // The order matters: the first pass keeps the draft, and the second needs that same file
        // to be asked about again and then delete it.
        foreach (bool isKept in (bool[])[true, false])
        {
            mode = home.Enter();
            Answer("DraftOfBrokenGame", static dialog => dialog.CancelButton);
            Assert.True(File.Exists(draft));
            Answer("ConfirmDeleteItem", dialog => isKept ? dialog.CancelButton : dialog.ConfirmButton);
            Assert.Equal(isKept, File.Exists(draft));
            // Declining the draft leaves the workshop empty, whether or not its file is deleted.
            Assert.Empty(mode.GetRules());
            GameModeManager.Instance.ExitGameMode();
        }

        Assert.Empty(home.Game.Errors);

        // Simulates a crash by waiting for the draft, setting the crash marker that the next start
        // looks for, and restarting without saving. The draft must not exist beforehand, or the
        // wait would end at once and prove nothing.
        void Crash(bool isInTheBackground)
        {
            home.Game.Display.Focused = !isInTheBackground;
            // Losing the focus must write the draft almost at once, since 0.1 seconds are allowed.
            // With the focus the game may take up to 301 seconds.
            home.Game.RunUntil(() => File.Exists(draft), atMostSeconds: isInTheBackground ? 0.1f : 301);
            home.Game.Host.Service<SaveLock>().SetCrashMarker(true);
            home.Restart();
        }

        // Waits until the expected question is asked and its dialog is visible, since a click
        // before that would miss the button. The short run afterwards lets the game act on the
        // click before the caller looks at the result.
        void Answer(string question, Func<GameDialog_ViewBinding, Avalonia.Controls.Button> button)
        {
            home.Game.RunUntil(() => GameDialog.Question == LocalizationManager.Get(question) && GameDialog.IsSeen, atMostSeconds: 5);
            home.Game.Click(button(home.Game.View<GameDialog_ViewBinding>()));
            home.Game.Run(0.1f);
        }
    }

    /// <summary>Vehicles for bots are chosen before they are loaded, and artillery can be excluded.</summary>
    [Fact]
    public void A_design_with_the_turret_of_a_howitzer_is_artillery_before_it_is_built()
    {
        using var field = new TestField();
        // The first argument gives the hull and the second the turret. Swapping them shows that
        // the turret decides, and since the designs are registered but not spawned, the answer
        // must come from the parts alone.
        Assert.Equal((true, false), (TestField.Info(DesignBuilder.Tank("t34_85", "m109").Register()).isArtillery, TestField.Info(DesignBuilder.Tank("m109", "t34_85").Register()).isArtillery));
    }

    /// <summary>
    /// The spawn point type and the main gun are not set by hand here. They are worked out from the
    /// hull and the mounted weapons.
    /// </summary>
    [Fact]
    public void What_the_player_leaves_open_follows_from_the_parts()
    {
        using var field = new TestField();
        var builder = new DesignBuilder();
        DIYUserDefined.Rule turret = builder.Add("t34_85-turret", builder.Add("s100-hull", null, isMain: true));
        // The machine gun is mounted first, but the larger gun that follows must become the main one.
        builder.Add("item-machinegun", turret, slot: 1);
        // The preferred spawn point type is filled in by this call, so it has to be repeated after
        // the hull is exchanged below.
        Assert.True(UserDIYDataManager.Instance.TrySetupDIYUserDefinedData(builder.Design));
        Assert.Equal(ESpawnPointType.OnWater, builder.Design.preferSpawnPointType);
        builder.Add("t34_85-gun", turret);
        // Which weapon is the main one can be read only from a spawned vehicle. A calibre of 85
        // shows that it is the gun and not the machine gun.
        Assert.Equal(85, field.Spawn(builder.Register()).vehicleComponents.mainTankFire!.GetCaliber());

        // A tank's hull replaces that of the boat.
        builder.Design.rules[0].itemGuid = DesignBuilder.Part("t55-hull").itemGUID;
        Assert.True(UserDIYDataManager.Instance.TrySetupDIYUserDefinedData(builder.Design));
        Assert.Equal(ESpawnPointType.OnGround, builder.Design.preferSpawnPointType);
    }

    /// <summary>
    /// Follows the GUID of a design through overwriting, renaming, a failed write and saving over
    /// another design. The steps build on each other, so their order cannot be changed.
    /// </summary>
    [Fact]
    public void Saving_again_keeps_the_identity_and_a_new_name_makes_another_one()
    {
        using var home = new PartsHome();
        VehicleDIYGameMode mode = home.Enter();
        home.BuildTank();
        DIYUserDefined.Rule gun = mode.GetRules()[^1];
        home.Ask(mode.SaveVehicleAsync("First", overwrite: false, thumbnail: false));
        string first = mode.CurUserDefined.Get().guid;
        string path = UserDIYDataManager.Instance.GetYamlVehicleInfo("First")!.yamlFilePath;
        // These are the bytes before the gun is moved, which the spare copy must still hold after
        // all later saves.
        byte[] before = File.ReadAllBytes(path);
        // The distance is extreme but finite, so the design changes and can still be saved.
        home.Ask(mode.SetRuleTransformAsync(gun.ruleGuid, 1e9f * System.Numerics.Vector3.UnitX, null, null));

        // Each test drive saves, but only a changed design replaces the spare copy.
        for (int i = 0; i < 3; i++)
            Assert.True(home.Ask(mode.SaveVehicleAsync("First", overwrite: true, thumbnail: false)).Ok);
        // The first of the three saves moves the old content to the spare copy. If the second or
        // third did so too, the copy would hold the moved gun and the earlier state would be lost.
        Assert.Equal(before, File.ReadAllBytes(path + ".bak"));
        Assert.Equal(first, mode.CurUserDefined.Get().guid);
        home.Ask(mode.SaveVehicleAsync("Second", overwrite: false, thumbnail: false));
        string second = mode.CurUserDefined.Get().guid;
        Assert.NotEqual(first, second);

        // Saving under another name keeps the history, so the gun's move can still be undone.
        home.Ask(mode.UndoAsync());
        Assert.Equal(SerializeVector3.Zero, mode.GetRules()[^1].deltaPos);

        // A folder with the name of the new file has the same effect as a full disk.
        before = File.ReadAllBytes(path);
        // The directory occupies the name under which the new content is written first, so the
        // save fails before it touches the real file.
        Directory.CreateDirectory(path + ".new");
        Assert.Equal("save failed (see /logs).", home.Ask(mode.SaveVehicleAsync("First", overwrite: true, thumbnail: false)).Message);
        Assert.Equal(before, File.ReadAllBytes(path));
        // The open design was "Second" when it tried to overwrite "First". After the failure it
        // must not have taken over the other's name, and "First" must still be listed with its own
        // GUID.
        Assert.Equal(("Second", first), (mode.CurUserDefined.Get().definedName, VehicleInfoManager.Instance.GetVehicleInfoByName("First", checkKey: true)!.GetLoadGUID()));
        Assert.Single(home.Game.Errors);

        // Loading makes a copy: a vehicle in battle does not change with the player's next edit.
        Assert.True(home.Ask(mode.LoadVehicleAsync("First")).Ok);
        // Emptying the open design must not reach what is stored. If both shared one list, the
        // next load would report 0 rules instead of 3.
        mode.GetRules().Clear();
        Assert.Equal("ok loaded 'First' rules=3", home.Ask(mode.LoadVehicleAsync("First")).Message);

        // A design that is saved over another one replaces it in queues, campaigns and collections.
        home.Ask(mode.SaveVehicleAsync("Second", overwrite: true, thumbnail: false));
        // The open design came from "First", but it takes over the name and the GUID of the design
        // it replaces. References by GUID therefore go on working.
        Assert.Equal(("Second", second), (mode.CurUserDefined.Get().definedName, mode.CurUserDefined.Get().guid));
        Assert.Equal(second, UserDIYDataManager.Instance.GetYamlVehicleInfo("Second")!.GetLoadGUID());
    }

    /// <summary>The custom meshes of a design may take 64 MB together, since its readers unpack no more. Two of 35 MB are too many.</summary>
    [Fact]
    public void Models_that_nobody_could_unpack_do_not_get_into_a_design()
    {
        // The limit has to hold at two points: when a command would add a part and when a design
        // is saved.
        using var home = new PartsHome();
        VehicleDIYGameMode mode = home.Enter();
        home.BuildTank();
        DIYUserDefined.Rule gun = mode.GetRules()[^1];
        // 35 << 20 is 36,700,160 bytes, or 35 MB. One such model fits the limit, and two make 70
        // MB.
        gun.SetCustomBuffer(new byte[35 << 20]);
        int steps = mode.GetCommands().ExecutedCommands.Count;
        // Mirroring the gun would copy its model as well. The command must change nothing and must
        // not enter the history, or an undo would take back a step that did not happen.
        mode.ExecuteCommand(new VehicleDIYSymmetryCommand(ESymmetryAxis.XAxis, gun), isReDo: false);
        Assert.Equal((3, steps), (mode.GetRules().Count, mode.GetCommands().ExecutedCommands.Count));
        Assert.True(home.Ask(mode.SaveVehicleAsync("Heavy", overwrite: false, thumbnail: false)).Ok);
        // Setting the buffer directly avoids the check in the command, so this time the save
        // itself has to refuse.
        mode.GetRules()[1].SetCustomBuffer(new byte[35 << 20]);
        Assert.False(home.Ask(mode.SaveVehicleAsync("Heavy", overwrite: true, thumbnail: false)).Ok);

        // The refused save must have left the earlier file whole, so the design with a single
        // model is still there.
        home.Restart();
        DIYUserDefined saved = home.Ask(UserDIYDataManager.Instance.GetYamlVehicleInfo("Heavy")!.AsyncGetUserDefined())!;
        Assert.True(saved.rules[^1].TryGetCustomBuffer(out byte[]? model));
        Assert.Equal(35 << 20, model.Length);
    }

    /// <summary>
    /// Several files may claim the same name or GUID. The path of the chosen entry shows which file
    /// won.
    /// </summary>
    [Fact]
    public void What_the_player_works_on_comes_before_copies_and_mended_files()
    {
        using var home = new PartsHome();
        VehicleDIYGameMode mode = home.Enter();
        home.BuildTank();
        home.Ask(mode.SaveVehicleAsync("Tiger", overwrite: false, thumbnail: false));
        string path = UserDIYDataManager.Instance.GetYamlVehicleInfo("Tiger")!.yamlFilePath, stem = Path.ChangeExtension(path, null);
        byte[] old = File.ReadAllBytes(path);
        // The copy has the same name and GUID as the saved file. An ordinal sort puts it first,
        // because a space comes before a dot, so sorting by file name would pick the wrong one.
        File.Copy(path, stem + " - Copy.yaml");
        home.Restart();
        Assert.Equal(path, UserDIYDataManager.Instance.GetYamlVehicleInfo("Tiger")!.yamlFilePath);

        // With another name, a copy of the design counts as another vehicle.
        string guid = UserDIYDataManager.Instance.GetYamlVehicleInfo("Tiger")!.GetLoadGUID();
        DIYUserDefined other = DesignFile.Read(old)!;
        other.definedName = "Leopard";
        File.WriteAllBytes(stem + " - Copy.yaml", DesignFile.Write(other));
        home.Restart();
        // Both designs have the same GUID, so the GUID finds the original. The copy can still be
        // reached because its name is accepted as a key too.
        Assert.Equal(["Tiger", "Leopard"], ((string[])[guid, "Leopard"]).Select(static key => VehicleInfoManager.Instance.GetVehicleInfoByGuid(key, checkKey: true)!.GetDisplayName()));

        // The file is damaged, the player builds the vehicle anew, and later repairs the old file by hand.
        File.Delete(stem + " - Copy.yaml");
        File.WriteAllBytes(path, old[..(old.Length / 2)]);
        home.Restart();
        mode = home.Enter();
        home.BuildTank();
        home.Ask(mode.SaveVehicleAsync("Tiger", overwrite: false, thumbnail: false));
        // The damaged file cannot be listed, so saving "Tiger" counts as a new vehicle. Its bytes
        // are moved to another name and not overwritten, which leaves the player something to
        // repair.
        Assert.Equal(old[..(old.Length / 2)], File.ReadAllBytes(stem + "_2.yaml"));
        // Now two sound files have the name "Tiger", and the one the player built last must win.
        File.WriteAllBytes(stem + "_2.yaml", old);
        home.Restart();
        Assert.Equal(path, UserDIYDataManager.Instance.GetYamlVehicleInfo("Tiger")!.yamlFilePath);
    }

    /// <summary>
    /// Four vehicles are called "Tiger": the player's own, a packed copy with its GUID, a packed
    /// stranger and a ready-made model. They are added and removed step by step to see which one
    /// each lookup finds.
    /// </summary>
    [Fact]
    public void The_players_own_tank_stays_whatever_packages_bring()
    {
        using var home = new PartsHome();
        VehicleDIYGameMode mode = home.Enter();
        home.BuildTank();
        home.Ask(mode.SaveVehicleAsync("Tiger", overwrite: false, thumbnail: false));
        VehicleInfoManager catalogue = VehicleInfoManager.Instance;
        VehicleInfo own = Assert.Single(Offered());

        // Old profiles refer to the vehicle by name.
        CommonDataManager profile = CommonDataManager.Instance;
        profile.TogglePinnedVehicles("Tiger");
        profile.GetBPVehicleList().Add("Tiger");
        // Clearing the flag makes the profile look like one from before GUIDs were used, so that
        // the migration turns the names entered above into references to the player's own tank.
        profile.GetCommonData().areDesignsKnownByGuid = false;
        profile.MigrateDesignSettings();
        Assert.True(profile.IsPinned(own));

        // One packed design is a copy with the same GUID, as after an export. The others only share its name.
        DIYVehicleInfo copy = Pack("mod", ""), stranger = Pack("Ben's tanks", "another");
        var model = new VehicleInfo { vehicleName = "Tiger", assetGuid = "model" };
        catalogue.AddPersistentDIYVehicle(copy);
        // The copy has the same GUID as the player's tank, so it is hidden and not offered twice.
        Assert.Equal([own], Offered());
        catalogue.RemoveDIYVehiclesOf("mod");
        Assert.Equal([own], Offered());
        // Removing the package must not take away the GUID entry, which belongs to the player's
        // tank and not to the hidden copy.
        Assert.Same(own, catalogue.GetVehicleInfoByGuid(own.GetLoadGUID(), checkKey: true));
        Assert.Same(own, catalogue.GetVehicleInfoByGuid("Tiger", checkKey: true));   // selected before it had a GUID

        Assert.True(catalogue.TryAddPersistentExtraVehicleInfo(model));
        catalogue.AddPersistentDIYVehicle(copy);
        catalogue.AddPersistentDIYVehicle(stranger);
        // The copy is loaded again but stays hidden, so three of the four vehicles are offered.
        // Only the stranger gets its package name added in the list.
        Assert.Equal([own, model, stranger], Offered());
        Assert.Equal(["Tiger", "Tiger", "Tiger (Ben's tanks)"], Offered().Select(catalogue.GetListName));
        Assert.Same(own, catalogue.GetVehicleInfoByName("Tiger", checkKey: true));

        // The player's settings for one of these vehicles apply to that one only, and references in maps mean the vehicle that all players have.
        Assert.Equal([own], Offered().Where(profile.IsPinned));
        Assert.Equal([own], Offered().Where(BotUsageBan.IsBanned));
        // A map is shared between players, so a name in it leads to the ready-made model, although
        // the same name finds the player's own tank in an ordinary lookup.
        Assert.Same(model, catalogue.ResolveReference("Tiger"));
        UserDIYDataManager.Instance.DeleteDIYUserDefined("Tiger");
        // With the player's tank gone, the hidden copy takes its place under the same GUID. The
        // count therefore stays at three.
        Assert.Same(copy, catalogue.GetVehicleInfoByGuid(own.GetLoadGUID(), checkKey: true));
        Assert.Equal(3, Offered().Length);
        catalogue.RemoveDIYVehiclesOf("mod");
        catalogue.RemoveDIYVehiclesOf("Ben's tanks");
        Assert.Equal([model], Offered());
        Assert.Same(model, catalogue.GetVehicleInfoByName("Tiger", checkKey: true));

        // Makes a packed vehicle from the open design. An empty guid keeps that of the design,
        // which gives a true copy. The deep copy is needed because setting the GUID would
        // otherwise change the open design.
        DIYVehicleInfo Pack(string package, string guid)
        {
            DIYUserDefined design = mode.CurUserDefined.Get().GetDeepCopied();
            design.guid = guid.Length > 0 ? guid : design.guid;
            DIYVehicleInfo vehicle = VehicleInfoManager.CreateDIYVehicleInfoFromDefine(design);
            vehicle.SetLoadedBundleInfo(new LoadedBundleInfo { guid = package, name = package, author = "Ben" });
            return vehicle;
        }

        // The list is built anew at each call, so the checks see every addition and removal.
        VehicleInfo[] Offered() => [.. catalogue.GetAllDriveableVehicleList(ignoreModule: true).Where(static info => info.GetVehicleName() == "Tiger")];
    }

    /// <summary>
    /// A test drive saves the design first. Another program may have changed its file, or another window saved a new one under that name.
    /// </summary>
    [Theory]
    [InlineData("Tank", "OverrideChangedFile")]
    [InlineData("New", "OverrideSaveFile")]
    public void What_others_have_written_is_replaced_only_if_the_player_says_so(string name, string question)
    {
        using var home = new PartsHome();
        VehicleDIYGameMode mode = home.Enter();
        home.BuildTank();
        home.Ask(mode.SaveVehicleAsync("Tank", overwrite: false, thumbnail: false));
        string path = Path.Combine(DIYFileUtil.DesignFolder, DIYFileUtil.GetFileSaveName(name) + ".yaml");
        // For "Tank" this changes a file that the game has saved itself. For "New" it creates a
        // file that the game does not know, which is why the two cases expect different questions.
        File.AppendAllText(path, "# by hand\n");
        byte[] changed = File.ReadAllBytes(path);
        // The flag skips only the usual question about overwriting. The task is not waited for
        // here, because it stays open until the dialog is answered.
        Task<bool> save = mode.SaveUserDefined(name, overwriteWithoutConfirm: true, createThumbnail: false);
        home.Game.RunUntil(static () => GameDialog.IsAsking, atMostSeconds: 5);
        Assert.Equal(LocalizationManager.Format(question, name), GameDialog.Question);
        home.Game.Click(PlayerHands.OpenView<GameDialog_ViewBinding>().CancelButton);
        Assert.False(home.Ask(save));
        Assert.Equal(changed, File.ReadAllBytes(path));
    }

    /// <summary>A double click on "Test drive", and another design right after it.</summary>
    [Fact]
    public void One_save_runs_at_a_time_and_nothing_else_is_opened_meanwhile()
    {
        using var home = new PartsHome();
        VehicleDIYGameMode mode = home.Enter();
        home.BuildTank();
        home.Ask(mode.SaveVehicleAsync("Other", overwrite: false, thumbnail: false));
        DIYUserDefined other = mode.CurUserDefined.Get().GetDeepCopied();
        // None of these three calls is waited for, so the second save and the opening both arrive
        // while the first save is running.
        Task<bool> save = mode.SaveUserDefined("Tank", overwriteWithoutConfirm: true, createThumbnail: true);
        Task<bool> second = mode.SaveUserDefined("Tank", overwriteWithoutConfirm: true, createThumbnail: true);
        Task opening = mode.AsyncLoadNewUserDefined(other);
        // The second save is turned down and not queued, while the opening waits for its turn and
        // then takes place.
        Assert.Equal((true, false), (home.Ask(save), home.Ask(second)));
        home.Game.RunUntil(() => opening.IsCompleted, atMostSeconds: 20);
        Assert.Same(other, mode.CurUserDefined.Get());
        Assert.NotNull(VehicleInfoManager.Instance.GetVehicleInfoByName("Tank", checkKey: true));
        // One more save must succeed, which shows that the refused and the waiting call have not
        // left the mode locked.
        Assert.True(home.Ask(mode.SaveUserDefined("Tank", overwriteWithoutConfirm: true, createThumbnail: false)));
    }

    /// <summary>
    /// Puts sound, outdated and damaged files side by side in the design folder. One bad file must
    /// not keep the others from loading, and each bad one must be named in an error.
    /// </summary>
    [Fact]
    public void Broken_designs_are_reported_and_the_others_load()
    {
        using var home = new PartsHome();
        VehicleDIYGameMode mode = home.Enter();
        home.BuildTank();
        home.Ask(mode.SaveVehicleAsync("Sound", overwrite: false, thumbnail: false));
        byte[] sound = File.ReadAllBytes(UserDIYDataManager.Instance.GetYamlVehicleInfo("Sound")!.yamlFilePath);
        DIYUserDefined design = mode.CurUserDefined.Get();

        Write("cut-off", sound[..^(sound.Length / 2)]);
        Write("short", [1, 2, 3]);
        DIYUserDefined modelled = design.GetDeepCopied();
        // Random bytes hardly compress, so the 5000 bytes keep about their size in the file and
        // the 1000 missing at its end belong to the model. The fixed seed gives the same file in
        // each run.
        modelled.rules[1].SetCustomBuffer(new Random(1).GetItems([.. Enumerable.Range(0, 256).Select(static i => (byte)i)], 5000));
        Write("models", DesignFile.Write(modelled)[..^1000]);

        // Older versions also packed designs without models.
        DIYUserDefined older = design.GetDeepCopied();
        (older.definedName, older.guid) = ("older", "older");
        byte[] text = DesignFile.Write(older);
        older.TryGetCustomBuffer(out byte[] none);
        // The packed layout is a number of eight bytes, the length of the text in four bytes, the
        // text and then the models, here those of a design that has none.
        Write("older", [.. BitConverter.GetBytes(0x4259414D4CL), .. BitConverter.GetBytes(text.Length), .. text, .. none]);
        // A file written by hand may leave the GUID and the parent empty and still has to load.
        Write("text", "definedName: By hand\nguid:\nrules:\n- {ruleGuid: a, itemGuid: test-item, parentRuleGuid: }\n"u8.ToArray());
        Write("garbage", "{{{"u8.ToArray());
        // The escape names a character far above U+10FFFF, the highest in Unicode, so the reader
        // fails on the character and not on the structure of the text.
        Write("character", """ "\UFFFFFFFF": 1 """u8.ToArray());
        // In these three designs the text is readable but the parts do not make a vehicle: the
        // turret hangs on its own gun, two parts share an id, and a parent does not exist.
        WriteDesign("loop", static made => made.rules[1].parentRuleGuid = made.rules[2].ruleGuid);
        WriteDesign("double", static made => made.rules[1].ruleGuid = made.rules[2].ruleGuid);
        WriteDesign("orphan", static made => made.rules[1].parentRuleGuid = "nobody");

        // In an older version, the part had more slots.
        WriteDesign("slot", static made => made.rules[1].targetSlotIndex = 99);

        WriteDesign("nowhere", static made => made.rules[1].deltaPos = new SerializeVector3(float.NaN, 0, 0));
        // The 6000 added parts exceed the limit of 5000, although each of them is sound by itself.
        WriteDesign("heap", static made => made.rules.AddRange(Enumerable.Range(0, 6000).Select(i => new DIYUserDefined.Rule { ruleGuid = $"{i}", itemGuid = PartsHome.Item })));

        home.Restart();
        Assert.Equal(["By hand", "Sound", "older", "slot"], UserDIYDataManager.Instance.yamlVehicleInfos.Select(static info => info.GetDefinedName()).Order());
        foreach (string name in (string[])["cut-off", "short", "models", "garbage", "character", "loop", "double", "orphan", "nowhere", "heap"])
            Assert.Contains(home.Game.Errors, error => $"{error}".Contains($"{name}.yaml"));

        void Write(string name, byte[] content) => File.WriteAllBytes(Path.Combine(DIYFileUtil.DesignFolder, name + ".yaml"), content);

        // Spoils a deep copy, so the open design stays sound for the next case. Name and GUID are
        // set first, since a shared GUID would make the file count as a copy of "Sound".
        void WriteDesign(string name, Action<DIYUserDefined> spoil)
        {
            DIYUserDefined copy = design.GetDeepCopied();
            (copy.definedName, copy.guid) = (name, name);
            spoil(copy);
            Write(name, DesignFile.Write(copy));
        }
    }

    /// <summary>
    /// The design contains a part whose data is not there at the start, as when it is added later.
    /// Its rank and its fitness for the rules must follow once the part is known.
    /// </summary>
    [Fact]
    public void A_design_takes_the_rank_of_a_part_that_comes_later()
    {
        using var home = new PartsHome();
        VehicleDIYGameMode mode = home.Enter();
        home.BuildTank();
        DIYUserDefined design = mode.CurUserDefined.Get().GetDeepCopied();
        (design.definedName, design.guid) = ("Late", "late");
        design.rules.Add(new DIYUserDefined.Rule { ruleGuid = "gift", itemGuid = "late-part", parentRuleGuid = design.rules[0].ruleGuid });
        // Nothing has been saved in this home yet, so the folder may be missing when the file is
        // written directly.
        Directory.CreateDirectory(DIYFileUtil.DesignFolder);
        File.WriteAllBytes(Path.Combine(DIYFileUtil.DesignFolder, "late.yaml"), DesignFile.Write(design));
        // The second start must behave like the first, whatever the first has stored about the
        // design. The part is added while the game runs, so it is unknown again after each
        // restart.
        for (int start = 0; start < 2; start++)
        {
            home.Restart();
            VehicleInfo vehicle = VehicleInfoManager.Instance.GetVehicleInfoByName("Late", checkKey: true)!;
            Assert.InRange(vehicle.GetRank(), VehicleInfoManager.MinRank, VehicleInfoManager.MaxRank - 1);
            // While a part is unknown the rank is only provisional, so the vehicle does not count
            // as suitable even though its rank is in range.
            Assert.False(VehicleInfoManager.SuitsRules(vehicle));

            // A rank above the highest is reduced to it, since some lists have an entry only for each existing rank.
            DIYDataManager.Instance.AddData(new DIYItemData { itemGUID = "late-part", rank = int.MaxValue });
            // The same VehicleInfo object is asked again, so the rank has to be worked out anew
            // when data arrives and not be kept from the first answer.
            Assert.Equal(VehicleInfoManager.MaxRank, vehicle.GetRank());
            Assert.True(VehicleInfoManager.SuitsRules(vehicle));
        }
    }

    /// <summary>
    /// Designs in packages are read by other code than those in the player's folder, so the check
    /// for loops is needed there as well.
    /// </summary>
    [Fact]
    public void A_packaged_design_that_hangs_on_itself_is_refused()
    {
        using var home = new PartsHome();
        VehicleDIYGameMode mode = home.Enter();
        home.BuildTank();
        DIYUserDefined design = mode.CurUserDefined.Get().GetDeepCopied();
        design.rules[1].parentRuleGuid = design.rules[2].ruleGuid;
        string path = Path.Combine(home.Mods.FullName, "loop.uvb");
        // The package content is written directly, because the looped design should meet its first
        // check when it is read.
        File.WriteAllBytes(path, Wire.Write(NetworkDelegateUtil.ExportUserDefinedDelegate(design)));
        var vehicle = new BinaryDIYVehicleInfo { meta = new BinaryDIYVehicleInfoMeta(), binaryFile = new FileInfo(path) };
        Assert.Null(home.Ask(vehicle.AsyncGetUserDefined()));
        Assert.Single(home.Game.Errors);
    }

    /// <summary>The command checks the parts in order, so a message about the last one shows that it has checked all others.</summary>
    [Fact]
    public void Every_part_has_a_model()
    {
        using var home = new PartsHome();
        // This part is added last and is the only one meant to fail, so its error marks the end of
        // the run.
        DIYDataManager.Instance.AddData(new DIYItemData { itemGUID = "without-model" });
        GameLog.ExecuteCommand("DebugDIY");
        home.Game.RunUntil(() => home.Game.Errors.Any(static error => error.Contains("without-model")), atMostSeconds: 60);
        // An error about any other part fails here. The hyphen is optional in the pattern, so
        // messages that write the name without it are accepted too.
        Assert.All(home.Game.Errors, static error => Assert.Matches("without-?model", error));
    }

    /// <summary>
    /// The package is made in one home and installed in a second one, so nothing but the archive
    /// can carry the design across.
    /// </summary>
    [Fact]
    public void An_exported_package_opens_with_any_tool_and_brings_the_design_to_another_home()
    {
        byte[] archive;
        using (var home = new PartsHome())
        {
            VehicleDIYGameMode mode = home.Enter();
            home.BuildTank();
            mode.GetRules()[^1].SetCustomBuffer([7, 7, 7]);
            home.Ask(mode.SaveVehicleAsync("a/b", overwrite: false, thumbnail: false));
            DIYUserDefined design = mode.CurUserDefined.Get();
            // The slash in the name becomes an underscore, and the GUID keeps packages of equally
            // named designs apart.
            string path = Path.Combine(AssetBundleManager.GetExportPackageFolder().FullName, $"Universal_a_b_{design.guid}.modpack");

            // An earlier game was killed during the export, and now the player presses the button twice.
            File.WriteAllText(path + ".new", "half");
            // Both exports aim at the same file and start with the remains of an earlier one in
            // the way. They must finish without an error and leave one complete archive.
            Task export = Task.WhenAll(DIYDataPackageManager.Instance.ExportUserDefine(design), DIYDataPackageManager.Instance.ExportUserDefine(design));
            home.Game.RunUntil(() => export.IsCompleted, atMostSeconds: 10);
            Assert.Empty(home.Game.Errors);
            archive = File.ReadAllBytes(path);
            using ZipArchive zip = ZipFile.OpenRead(path);
            // Sorting by the bool puts package.json first, and since the sort is stable the others
            // keep their ordinal order, with .uvb before .uvbm. Opening the file with ZipFile
            // shows that it is an ordinary zip.
            Assert.Equal(["package.json", $"{design.guid}.uvb", $"{design.guid}.uvbm"], zip.Entries.Select(static entry => entry.FullName).Order(StringComparer.Ordinal).OrderByDescending(static name => name == "package.json"));
        }

        using var other = new PartsHome();
        File.WriteAllBytes(Path.Combine(other.Mods.CreateSubdirectory(ResourceConsts.INSTALLS_DIR).FullName, "gift.modpack"), archive);
        other.Restart();
        // The type shows that the vehicle came from the package and not from a saved file, and its
        // name has the slash again.
        var vehicle = Assert.IsType<BinaryDIYVehicleInfo>(VehicleInfoManager.Instance.GetVehicleInfoByName("a/b", checkKey: true));
        DIYUserDefined? gift = other.Ask(vehicle.AsyncGetUserDefined());
        Assert.True(gift!.rules[^1].TryGetCustomBuffer(out byte[]? buffer));
        Assert.Equal([7, 7, 7], buffer);
        Assert.Contains(vehicle, VehicleInfoManager.Instance.GetAllDriveableVehicleList(ignoreModule: true));
        Assert.Empty(other.Game.Errors);
    }
}
