/*
 * Checks how the player's profile survives damage, locks, lost drives, older versions and
 * unwritable folders. The constructor points the static GamePaths at a new home folder for each
 * test, and Dispose points them back to the shared one. Tests prepare the disk with SaveMottos or
 * by hand, start a headless game, change the profile through CommonDataManager.Instance and let
 * frames run, since saves are made by running frames or by ending the game. MottoIn then reads the
 * files themselves, so that the result does not depend on what a game holds in memory.
 */
using System.Text.Json;
using Vantrel.Core;
using Vantrel.Core.AssetSystem;
using Vantrel.Engine;
using Vantrel.Tests.UI.Framework;
using Xunit;

namespace Vantrel.Tests.Data.Profile;

public sealed class ProfileTests : IDisposable
{
    /// <summary>
    /// Initialised before the constructor body runs, which already needs it.
    /// </summary>
    private readonly string _home = TestHome.NewFolder();

    public ProfileTests() => GamePaths.Configure(["--home", _home]);

    /// <summary>
    /// Looked up on each call, because a test may start several games one after the other and an
    /// instance kept in a field would belong to one that has ended.
    /// </summary>
    private static CommonDataManager Profile => CommonDataManager.Instance;

    /// <summary>
    /// The paths are static, so without this step later tests would go on using the folder of this
    /// one.
    /// </summary>
    public void Dispose() => GamePaths.Configure(["--home", TestHome.Folder]);

    [Fact]
    public void A_damaged_profile_is_read_from_its_spare_copy_which_stays_good()
    {
        // Each motto gets a save of its own, which leaves "two" in the profile and "one" in the
        // spare copy. Reading "one" below therefore proves that the spare copy was used.
        SaveMottos("one", "two");
        File.WriteAllText(CommonDataManager.Storage, "rubbish");

        using (HeadlessGame game = Start())
        {
            Assert.Equal("one", Profile.GetAvatarInfo().motto);
            Assert.Contains("common.json cannot be read", Assert.Single(game.Errors));
        }

        // The damaged text is kept under another name, while the profile is made anew from the
        // spare copy. Had the rubbish been rotated like an ordinary former save, the ".bak" would
        // now hold it.
        Assert.Equal("rubbish", File.ReadAllText(CommonDataManager.Storage + ".unreadable"));
        Assert.Equal("one", MottoIn(CommonDataManager.Storage));
        Assert.Equal("one", MottoIn(CommonDataManager.Storage + ".bak"));
        // Saving goes on as usual after the rescue: "four" becomes the profile and "three" the
        // spare copy.
        SaveMottos("three", "four");
        Assert.Equal("three", MottoIn(CommonDataManager.Storage + ".bak"));
    }

    [Fact]
    public void Who_has_lost_profile_and_spare_copy_is_told_once_where_they_are()
    {
        SaveMottos("one", "two");
        File.WriteAllText(CommonDataManager.Storage, "rubbish");
        File.WriteAllText(CommonDataManager.Storage + ".bak", "more rubbish");

        // The message is looked for in a dialog, so this needs the game with its user interface
        // and not the bare profile manager of Start.
        using (HeadlessGame game = HeadlessGame.StartAsPlayer(1))
        {
            game.Run(0.5f);
            Assert.Contains(GamePaths.Saves, game.View<GameDialog_ViewBinding>().MessageLabel.Text);
        }

        Assert.Equal("more rubbish", File.ReadAllText(CommonDataManager.Storage + ".bak.unreadable"));
        using HeadlessGame next = HeadlessGame.StartAsPlayer(1);
        // The first game has moved both damaged files aside, so the next one finds nothing
        // unreadable and has no loss to report.
        Assert.False(next.Host.Service<SaveLock>().HasLostFiles);
    }

    [Fact]
    public void A_spare_copy_that_cannot_be_made_is_logged_and_the_save_goes_on()
    {
        SaveMottos("one");
        File.Delete(CommonDataManager.Storage + ".bak");
        // Makes a folder where the spare copy belongs, with another folder inside it. As it is not
        // empty, it cannot simply be replaced by a file or removed like an empty one.
        Directory.CreateDirectory(Path.Combine(CommonDataManager.Storage + ".bak", "in the way"));

        using HeadlessGame game = Start();
        Profile.SetAvatarMotto("two");
        game.Run(0.5f);
        Assert.Equal("two", MottoIn(CommonDataManager.Storage));
        Assert.StartsWith("Failed to create backup: ", Assert.Single(game.Errors));
    }

    [Fact]
    public void What_changes_in_the_last_frame_is_there_next_time()
    {
        // No frame runs after the change, so ending the game is the only chance to save it.
        using (Start())
            Profile.GetMiscSetting().hitBoxTransparency = 0.7f;
        using (Start())
            Assert.Equal(0.7f, Profile.GetMiscSetting().hitBoxTransparency);
    }

    [Fact]
    public void A_second_game_on_the_same_folder_says_so_and_writes_nothing()
    {
        SaveMottos("first");
        // The test itself takes the lock and so plays the first game. The game is declared last
        // and thus disposed first, which means that even its final save meets a lock that is still
        // held.
        using (FileLock.TryTake(Path.Combine(GamePaths.Saves, "saves.lock")))
        using (HeadlessGame second = HeadlessGame.StartAsPlayer(1))
        {
            Assert.Equal("first", Profile.GetAvatarInfo().motto);
            Profile.SetAvatarMotto("second");
            second.Run(0.5f);
            Assert.Equal(LocalizationManager.Get("SavesInUse"), GameDialog.Question);

            // The first game would write its sign-in back to the disk.
            second.Click(second.View<GameDialog_ViewBinding>().ConfirmButton);
            second.Click(second.View<LoginPanel_ViewBinding>().CleanCacheButton);
            Assert.Equal(LocalizationManager.Get("SavesInUse"), GameDialog.Question);
            Assert.Empty(second.Errors);
        }

        // Neither the changed motto nor the end of the second game has reached the disk, and no
        // file of achievements was begun either.
        Assert.Equal("first", MottoIn(CommonDataManager.Storage));
        Assert.False(File.Exists(AchievementManager.Storage));
    }

    /// <summary>The first game is killed while the second one starts, or saves once more and ends.</summary>
    [Theory]
    [InlineData(false, "second")]
    [InlineData(true, "newer")]
    public void A_second_game_saves_when_the_first_has_ended_but_never_over_what_that_has_saved(bool hasSaved, string kept)
    {
        // Keeps the bytes of a later save and then puts "first" back, so that the second game
        // loads "first". Writing these bytes while it runs looks to it like a save by the first
        // game.
        SaveMottos("newer");
        byte[] newer = File.ReadAllBytes(CommonDataManager.Storage);
        SaveMottos("first");
        string turn = Path.Combine(GamePaths.Saves, "saves.lock");
        FileLock first = FileLock.TryTake(turn)!;
        // Must be subscribed before the second game starts, because the message that EndFirst
        // waits for is logged during that start.
        EngineLog.Written += EndFirst;
        using (HeadlessGame second = HeadlessGame.StartAsPlayer(1))
        {
            EngineLog.Written -= EndFirst;
            Assert.Equal(LocalizationManager.Get("SavesInUse"), GameDialog.Question);
            second.Click(second.View<GameDialog_ViewBinding>().ConfirmButton);
            // The file must change before the lock is released, as it would if the first game
            // saved and then ended. The second game can then find out that what it loaded is
            // outdated.
            if (hasSaved)
                File.WriteAllBytes(CommonDataManager.Storage, newer);
            // In the case without a newer save, EndFirst has already released this lock, so here
            // it is disposed a second time.
            first.Dispose();
            Profile.SetAvatarMotto("second");
            second.Run(0.5f);
            // Only a refused save names the file in a dialog. Without a dialog the question is
            // null, and the comparison with true turns that into false.
            Assert.Equal(hasSaved, GameDialog.Question?.Contains(CommonDataManager.Storage) == true);

            // A game that has stopped saving releases the lock.
            using FileLock? third = FileLock.TryTake(turn);
            // After a newer save the second game gives up saving, so the lock is free and can be
            // taken. Otherwise that game has taken it over, and TryTake returns null.
            Assert.Equal(hasSaved, third is not null);
        }

        Assert.Equal(kept, MottoIn(CommonDataManager.Storage));

        // Ends the first game between the moment the second one finds the lock taken and the end
        // of its start. With hasSaved it does nothing, and the lock stays held until the newer
        // bytes are written.
        void EndFirst(EngineLogEntry entry)
        {
            if (!hasSaved && entry.Message.StartsWith("Another running game"))
                first.Dispose();
        }
    }

    [Fact]
    public void A_profile_that_another_program_holds_is_neither_given_up_nor_replaced()
    {
        SaveMottos("one", "two");
        // FileShare.None refuses any other handle on the file. It is held until the game has
        // ended, since the game is disposed first, so the last save is refused as well.
        using (new FileStream(CommonDataManager.Storage, FileMode.Open, FileAccess.Read, FileShare.None))
        using (HeadlessGame game = HeadlessGame.StartAsPlayer(1))
        {
            game.Run(0.5f);
            Assert.Contains(CommonDataManager.Storage, game.View<GameDialog_ViewBinding>().MessageLabel.Text);
            Profile.SetAvatarMotto("three");
            game.Run(0.5f);
        }

        Assert.Equal("two", MottoIn(CommonDataManager.Storage));
        Assert.Equal("one", MottoIn(CommonDataManager.Storage + ".bak"));
        // A file that cannot be opened is not a damaged one: nothing may be moved aside, and the
        // spare copy must not take its place.
        Assert.Empty(Directory.GetFiles(GamePaths.Saves, "*.unreadable"));
    }

    [Fact]
    public void A_damaged_profile_that_another_program_holds_is_kept()
    {
        string path = CommonDataManager.Storage;
        File.WriteAllText(path, "rubbish");
        bool isRead = false;
        // Lets the first access to the profile pass, so that its content is read and found
        // damaged, and fails those after it. The game then knows of the damage but cannot move the
        // file aside.
        RetryingFile.BeforeAccess = touched =>
        {
            if (touched == path && isRead)
                throw new IOException("It is held.");
            isRead |= touched == path;
        };
        HeadlessGame game;
        try
        {
            game = Start();
        }
        finally
        {
            // The hook is static and would reach into other tests. It is also removed before the
            // saves below, so that nothing but the game's own restraint protects the file from
            // them.
            RetryingFile.BeforeAccess = null;
        }

        using (game)
        {
            // Two saves, because the first could turn the rubbish into the spare copy and the
            // second would then lose it.
            foreach (string motto in (string[])["one", "two"])
            {
                Profile.SetAvatarMotto(motto);
                game.Run(0.5f);
            }
        }

        Assert.Equal("rubbish", File.ReadAllText(path));
    }

    /// <summary>The saves lie on a drive that is connected too late, or come from another computer.</summary>
    [Theory]
    [InlineData(true, false)]
    [InlineData(true, true)]
    [InlineData(false, false)]
    [InlineData(false, true)]
    public void Saves_that_come_while_a_game_runs_are_not_replaced(bool isNew, bool hasSaved)
    {
        // The four cases combine whether the game starts without a profile or with one of its own,
        // and whether it has saved before the other files arrive. With false and true, for
        // example, it loads "anew", saves "three", meets "two" on the disk and must not write
        // "four" over it.
        SaveMottos("one", "two");
        string elsewhere = Path.Combine(TestHome.NewFolder(), "common.json");
        MoveProfile(CommonDataManager.Storage, elsewhere);
        if (!isNew)
            SaveMottos("begun", "anew");
        using (HeadlessGame game = HeadlessGame.StartAsPlayer(1))
        {
            if (hasSaved)
                Save("three");
            // Replaces the files behind the game's back, between two of its saves.
            MoveProfile(elsewhere, CommonDataManager.Storage);
            Save("four");
            Assert.Contains(CommonDataManager.Storage, game.View<GameDialog_ViewBinding>().MessageLabel.Text);

            void Save(string motto)
            {
                Profile.SetAvatarMotto(motto);
                game.Run(0.5f);
            }
        }

        Assert.Equal("two", MottoIn(CommonDataManager.Storage));
        Assert.Equal("one", MottoIn(CommonDataManager.Storage + ".bak"));

        static void MoveProfile(string from, string to)
        {
            // Profile and spare copy move as a pair, so that the test can tell whether either was
            // touched.
            File.Move(from, to, overwrite: true);
            File.Move(from + ".bak", to + ".bak", overwrite: true);
        }
    }

    /// <summary>The last step of a save fails, as on a network drive when the connection breaks.</summary>
    [Fact]
    public void A_save_that_fails_when_its_work_is_done_stops_none_of_the_later_ones()
    {
        SaveMottos("one");
        string path = CommonDataManager.Storage, fresh = path + ".new";
        using HeadlessGame game = Start();
        // Does the last step in place of the game, moving the ".new" file over the profile, and
        // then reports a failure. The save is thus complete on the disk while the game takes it
        // for failed. Once the ".new" file is gone the hook lets accesses pass, so a repeated
        // attempt is not stopped.
        RetryingFile.BeforeAccess = touched =>
        {
            if (touched != path || !File.Exists(fresh))
                return;
            File.Move(fresh, path, overwrite: true);
            throw new IOException("The connection is lost.");
        };
        try
        {
            Save("two");
        }
        finally
        {
            RetryingFile.BeforeAccess = null;
        }

        // The disk holds "two", which the game believes it never wrote. It must recognise this as
        // its own work and not stop saving as it does for files that came from elsewhere.
        Save("three");
        Assert.Equal("three", MottoIn(path));

        void Save(string motto)
        {
            Profile.SetAvatarMotto(motto);
            game.Run(0.5f);
        }
    }

    [Fact]
    public void A_virus_scanner_that_reads_along_costs_no_save()
    {
        using var scanner = new VirusScanner();
        // Ten saves in a row while the scanner is at work. A single lost one would show, as the
        // last two mottos must be in the profile and its spare copy.
        SaveMottos([.. Enumerable.Range(1, 10).Select(static n => $"motto {n}")]);
        Assert.Equal("motto 10", MottoIn(CommonDataManager.Storage));
        Assert.Equal("motto 9", MottoIn(CommonDataManager.Storage + ".bak"));
        // Guards the test itself: with fewer refusals the scanner would hardly have been in the
        // way, and the checks above would prove little.
        Assert.True(scanner.Refusals > 10);
    }

    [Fact]
    public void A_file_that_is_still_in_the_cloud_is_neither_damaged_nor_waited_for()
    {
        string path = Path.Combine(_home, "progress");
        File.WriteAllText(path, "");
        int attempts = 0;
        // Counts the attempts while failing each of them with the error code of the cloud
        // provider. The cast needs "unchecked" because the number is larger than the highest int.
        RetryingFile.BeforeAccess = _ => throw new IOException($"The cloud file provider is not running ({++attempts}).", unchecked((int)0x8007016A));
        try
        {
            Assert.Throws<IOException>(() => SafeFile.TryRead(path, static content => content, out _));
        }
        finally
        {
            RetryingFile.BeforeAccess = null;
        }

        // One attempt means that this error is not retried like a file in brief use, and the file
        // still has its name, so it was not set aside as damaged.
        Assert.Equal((1, true), (attempts, File.Exists(path)));
    }

    [Fact]
    public void Where_nothing_can_be_written_the_game_plays_and_says_so_and_saves_as_soon_as_it_can()
    {
        // Not even the system's administrator can make a folder inside a file.
        string obstacle = Path.Combine(_home, "Игры и прочее");
        File.WriteAllText(obstacle, "");
        // The home lies below a plain file, so creating any folder in it fails.
        GamePaths.Configure(["--home", Path.Combine(obstacle, "home")]);

        using (HeadlessGame game = HeadlessGame.Start(1))
        {
            game.RunUntil(() => AbstractStartUp.IsRuntimeLoaded, atMostSeconds: 60);
            Assert.StartsWith("Guest", Profile.GetNickName());
            Profile.SetAvatarMotto("kept at last");
            game.Run(0.5f);
            Assert.Equal(LocalizationManager.Get("SaveFailed"), game.View<GameDialog_ViewBinding>().ToastLabel.Text);
            // Lists the failures that an unwritable home brings with it. Any other error, such as
            // an exception from a part that relies on its folder, fails the test.
            Assert.All(game.Errors, error => Assert.Matches("^(Failed to (save data|load ban|process installs|access public folder)|Folder not found|AssetCache write failed)", error));
            // Clears the way without changing the profile again. The motto that could not be saved
            // must still count as unsaved, so that the end of the game writes it.
            File.Delete(obstacle);
            Directory.CreateDirectory(GamePaths.Saves);
        }

        Assert.Equal("kept at last", MottoIn(CommonDataManager.Storage));
    }

    [Fact]
    public void Changes_of_one_frame_make_one_file_and_no_change_makes_none()
    {
        using HeadlessGame game = Start();
        game.Run(1);
        Assert.False(File.Exists(CommonDataManager.Storage));

        // Some machines begin with lower graphics.
        string another = Path.Combine(_home, "another.json");
        // The callback changes a newly created record, and yet SaveNow writes nothing: starting
        // values that depend on the machine are no change made by the player.
        new PlayerFile<CommonData>(another, static created => created.baseGraphicSetting_v2.graphicLevel = EGraphicLevel.low).SaveNow();
        Assert.False(File.Exists(another));

        SaveMottos("before");
        // Three changes without a frame between them. If each were saved on its own, the spare
        // copy would hold the long motto and not "before".
        Profile.SetAvatarMotto("a motto that is far too long");
        Profile.SetEnterTutorial();
        Profile.TogglePinnedVehicles("KV-2");
        game.Run(0.1f);
        // The motto is cut to 20 characters, the last of which is the space after "far".
        Assert.Equal("a motto that is far ", MottoIn(CommonDataManager.Storage));
        Assert.Equal("before", MottoIn(CommonDataManager.Storage + ".bak"));

        // Hides the method of the same name in the class, which would start another game beside
        // the one that is running.
        void SaveMottos(string motto)
        {
            Profile.SetAvatarMotto(motto);
            game.Run(0.1f);
        }
    }

    /// <summary>Names and numbers in players' files must never change. Fields may be added, but none of these may be removed or changed.</summary>
    [Fact]
    public void An_old_profile_loses_nothing()
    {
        byte[] old = File.ReadAllBytes(Path.Combine(AppContext.BaseDirectory, "Data", "Profile", "old-profile.json"));
        // The old profile is kept as plain JSON and has to be packed into the form in which the
        // game stores it.
        File.WriteAllBytes(CommonDataManager.Storage, ProfileFormat.Pack(old));

        using HeadlessGame game = Start();
        using JsonDocument before = JsonDocument.Parse(old), now = JsonDocument.Parse(RecordJson.WriteBytes(Profile.GetCommonData()));
        Compare(before.RootElement, now.RootElement, "profile");

        // Walks through the old profile only, so added fields go unnoticed, while GetProperty
        // throws for a name that has gone. Arrays of equal length are compared item by item for
        // the same reason. If the lengths differ, the whole arrays go to DeepEquals, which fails
        // and names the place, such as "profile.list[1].name".
        static void Compare(JsonElement before, JsonElement now, string what)
        {
            if (before.ValueKind == JsonValueKind.Array && before.GetArrayLength() == now.GetArrayLength())
            {
                for (int i = 0; i < before.GetArrayLength(); i++)
                    Compare(before[i], now[i], $"{what}[{i}]");
                return;
            }

            if (before.ValueKind != JsonValueKind.Object)
            {
                Assert.True(JsonElement.DeepEquals(before, now), $"{what} was {before} and became {now}");
                return;
            }

            foreach (JsonProperty member in before.EnumerateObject())
                Compare(member.Value, now.GetProperty(member.Name), $"{what}.{member.Name}");
        }
    }

    [Fact]
    public void A_guest_has_the_same_name_every_time_and_each_machine_another()
    {
        string name = NameOfGuest(), machine = DeviceIdentity.Digest;
        Assert.Matches("^Guest #[0-9a-f]{4}$", name);
        Assert.Equal(name, NameOfGuest());
        // A new home folder stands for another machine. The digests are compared and not the
        // names, whose four hexadecimal digits could coincide by chance.
        GamePaths.Configure(["--home", TestHome.NewFolder()]);
        Assert.NotEqual(machine, DeviceIdentity.Digest);

        static string NameOfGuest()
        {
            using HeadlessGame game = HeadlessGame.Start(1);
            return Profile.GetNickName();
        }
    }

    [Fact]
    public void Garages_are_forgotten_only_when_their_maps_are_surely_gone()
    {
        using HeadlessGame game = HeadlessGame.StartAsPlayer(1);
        Profile.GetCommonData().garageMapInfoList_v2.Add(new CommonData.GarageMapInfo { mapGuid = "uninstalled" });
        // Before the scan an unknown map may just not have been found yet, so its garage is still
        // listed.
        Assert.Single(Profile.GetGarageMapInfoList());

        Task scan = AssetBundleManager.RunInitialScanAsync();
        game.RunUntil(() => scan.IsCompleted, atMostSeconds: 60);
        MapDataManager.Instance.AddPersistentMapData(new MapData { guid = "here" });
        Profile.GetCommonData().garageMapInfoList_v2.Add(new CommonData.GarageMapInfo { mapGuid = "here" });
        // Now that the scan is complete and one map is known, the garage of "uninstalled" is left
        // out and that of "here" stays.
        Assert.Equal("here", Assert.Single(Profile.GetGarageMapInfoList()).mapGuid);
    }

    [Fact]
    public void Chosen_keys_hold_from_the_start_until_they_are_reset()
    {
        using (HeadlessGame.Start(1))
        {
            // No action has this id. The entry must neither raise an error nor keep the valid one
            // after it from being applied.
            Profile.GetControlSetting().overrideKeyList.Add(new OverrideKey { actionId = "of an older game", overridePath = "<Keyboard>/x" });
            Profile.GetControlSetting().overrideKeyList.Add(new OverrideKey { actionId = ActionOfZoom().Id.ToString(), overridePath = "<Keyboard>/y" });
            Profile.SetUICustom(new UICustom { buttonName = "Fire", scale = 2 });
        }

        using HeadlessGame game = HeadlessGame.Start(1);
        Profile.ApplySettings();
        Assert.Equal("<Keyboard>/y", ActionOfZoom().Bindings[0].EffectivePath);

        Profile.ResetBinding();
        Assert.NotEqual("<Keyboard>/y", ActionOfZoom().Bindings[0].EffectivePath);
        Assert.Null(Profile.GetUICustom("Fire"));
        Assert.Empty(game.Errors);

        // Fetches the action anew on each call, as the first use belongs to a game that has ended
        // before the second one starts.
        static InputAction ActionOfZoom() => InputActionManager.Instance.gameControl.Ground.Zoom;
    }

    [Fact]
    public void Newcomers_get_the_games_own_queues_and_keep_their_changes()
    {
        using (HeadlessGame game = StartWithContent())
        {
            ClientUserVehicleQueue all = Assert.Single(Profile.GetRoomPresetQueues(), static queue => queue.queueName == "Ranks V to VII");
            Assert.Equal(14, all.vehicleGuids.Count);
            // Each vehicle in the queue must exist in the loaded content, so a renamed or removed
            // one is found here.
            Assert.All(all.vehicleGuids, vehicle => Assert.NotNull(VehicleInfoManager.Instance.GetVehicleInfoByGuid(vehicle, checkKey: true)));
            Assert.Equal("Mixed company", Assert.Single(AchievementManager.Instance.GetMatchQueues()).queueName);
            all.queueName = "Mine";
            Assert.Empty(game.Errors);
        }

        using (StartWithContent())
        {
            string[] names = Names();
            LocalizationManager.ChangeLanguage(ELangOption.de);
            // The names of the built-in queues follow the language, so none of them is the same
            // before and after the change. Only the renamed queue, now the player's own, is in
            // both lists.
            Assert.Equal(["Mine"], Names().Intersect(names));
        }

        static string[] Names() => [.. Profile.GetRoomPresetQueues().Select(static queue => queue.queueName)];

        // The scan has to be complete before the queues are looked at, because their vehicles come
        // from the scanned content.
        static HeadlessGame StartWithContent()
        {
            HeadlessGame game = HeadlessGame.Start(1);
            Task scan = AssetBundleManager.RunInitialScanAsync();
            game.RunUntil(() => scan.IsCompleted, atMostSeconds: 60);
            return game;
        }
    }

    /// <summary>
    /// Creates nothing but the profile's manager, which is enough for tests that only look at files
    /// and logged errors.
    /// </summary>
    private static HeadlessGame Start() => HeadlessGame.Start(1, static () => Scene.Create("root").Add<CommonDataManager>());

    /// <summary>
    /// Runs a game of its own from start to end. The frames after each motto keep the changes from
    /// being merged into one save, so the last motto ends up in the profile and the one before it
    /// in the spare copy.
    /// </summary>
    private static void SaveMottos(params string[] mottos)
    {
        using HeadlessGame game = Start();
        foreach (string motto in mottos)
        {
            Profile.SetAvatarMotto(motto);
            game.Run(0.1f);
        }
    }

    /// <summary>
    /// Undoes the packing and reads the record without a game, and so without any rescue or change
    /// that loading may bring.
    /// </summary>
    private static string MottoIn(string path) => RecordJson.Read<CommonData>(ProfileFormat.Unpack(File.ReadAllBytes(path))).avatarInfo.motto;
}
