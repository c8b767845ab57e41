/*
 * Runs short Lua scripts against a live test field and checks from C# what they changed, what they
 * were refused and what remains after they end. Scripts go through Run, which shares one set of
 * globals within a test, so a later script can read what an earlier one or its callbacks stored.
 * They act for one owner, "Test mod", whose End takes back what it registered. Changes that need
 * the player's consent wait in a dialog, which Agree and Answer click.
 */
using System.Numerics;
using System.Reflection;
using Avalonia.Controls;
using Vantrel.Core;
using Vantrel.Core.AssetSystem;
using Vantrel.Core.Data;
using Vantrel.Engine;
using Vantrel.Tests.UI.Framework;
using Xunit;

namespace Vantrel.Tests.Lua.Api;

/// <summary>Functions of the script API, most of which no example uses.</summary>
public sealed class FrontTests : IDisposable
{
    private readonly TestField _field = new();
    private readonly LuaOwner _owner = new("Test mod");
    /// <summary>
    /// Created by the first Run. Code that passes it on directly needs a Run before it.
    /// </summary>
    private LuaGlobals _globals = null!;

    public void Dispose() => _field.Dispose();

    [Fact]
    public void Unit_events_end_with_their_script()
    {
        // The same function is registered twice and counts twice for one tank, although the third
        // listener removes it while the event is being raised.
        Run("""
            loaded, gone = 0, 0
            local function count() loaded = loaded + 1 end
            GameAPI.RegisterOnVehicleLoadedEvent(count)
            GameAPI.RegisterOnVehicleLoadedEvent(count)
            GameAPI.RegisterOnVehicleLoadedEvent(function(unit) GameAPI.UnRegisterOnVehicleLoadedEvent(count) end)
            GameAPI.RegisterOnVehicleSceneNodeDestroyedEvent(function(unit) gone = gone + 1 end)
            """);
        VehicleInitSystem tank = _field.Spawn("t34_85");
        Assert.Equal(2L, Run("return loaded"));
        tank.Object.Destroy();
        _field.Game.Run(0.1f);
        Assert.Equal(1L, Run("return gone"));

        // The second tank is destroyed after the owner has ended, so its listener must not raise
        // the count from 1 to 2. Run reads the old globals through a new owner then.
        _owner.End();
        _field.Spawn("t34_85").Object.Destroy();
        _field.Game.Run(0.1f);
        Assert.Equal(1L, Run("return gone"));
    }

    [Fact]
    public void Guns_coins_and_whether_a_unit_is_still_there_can_be_read()
    {
        Run("GameAPI.RegisterOnVehicleLoadedEvent(function(unit) tank = unit end)");
        VehicleInitSystem tank = _field.Spawn("t34_85");
        // Lua integers arrive as boxed long values, which cannot be unboxed to int directly; hence
        // the two casts.
        Assert.Equal(tank.vehicleComponents.tankfireList.Count, (int)(long)Run("return #tank.vehicleComponents.tankfireList")!);
        // C# evaluates the expected value first, before the script earns the 5 coins. Index 1 in
        // Lua is the coin part of the pair.
        Assert.Equal((long)AchievementManager.Instance.GetEco().Coin + 5,
            Run("AchievementManager.Instance:EarnEco({ 5, 0 }) return AchievementManager.Instance:GetEco()[1]"));

        Assert.Equal(true, Run("return tank.IsAlive and not tank.IsGone"));
        tank.Object.Destroy();
        // Destruction takes effect while the game runs. The script still holds the unit and must
        // be able to ask about it.
        _field.Game.Run(0.1f);
        Assert.Equal(true, Run("return not tank.IsAlive and tank.IsDestroyed and tank.IsGone"));
    }

    [Fact]
    public void Nobody_takes_what_belongs_to_others()
    {
        (int coins, _) = AchievementManager.Instance.GetEco();
        // Taking coins just asks the player: the balance stays the same until he agrees, and then
        // falls by 100.
        Run("AchievementManager.Instance:AddEco(-100, 0)");
        Assert.Equal(coins, AchievementManager.Instance.GetEco().Coin);
        Agree();
        Assert.Equal(coins - 100, AchievementManager.Instance.GetEco().Coin);

        // The other mod runs with the same globals, so it is the owner that decides about access
        // here, not the environment of the script.
        var other = new LuaOwner("Other mod");
        Run("InputAPI.RegisterKeyInput('mine', 'k') StorageAPI.SetNumberValue('Mine', 'record', 7)");
        foreach (string theft in new[] { "InputAPI.UnregisterKeyInput('mine')", "StorageAPI.SetNumberValue('Mine', 'record', 0)", "StorageAPI.SetStringValue('Mine', 'more', 'x')" })
            Assert.Throws<LuaException>(() => AssetBundleManager.LuaEnv.Run(theft, "other.lua", _globals, other));
        Assert.Equal(7f, StorageAPI.GetNumberValue("Mine", "record", 0));
        // The owner itself may remove its key, which shows that the refusals above depend on who
        // asks.
        Run("InputAPI.UnregisterKeyInput('mine')");
        Assert.DoesNotContain("mine", InputAPI.GetBindings().Keys);
    }

    [Theory]
    [InlineData("TransformAPI.CreateTransform('x')")]
    [InlineData("SpawnVehicleAPI.CreateFreeCamera(Vector3(0, 0, 0), Quaternion.Euler(0, 0, 0))")]
    public void A_script_cannot_fill_the_scene(string making)
    {
        // The loop would make 20000 objects, so the limit has to stop it somewhere on the way with
        // an error that the script's caller sees.
        Assert.Contains("too much", Assert.Throws<LuaException>(() => Run($"for i = 1, 20000 do {making} end")).Message);
    }

    /// <summary>Scripts get copies of the player's records, so writing into them does not change his profile.</summary>
    [Fact]
    public void What_the_player_has_set_up_and_earned_is_his()
    {
        CommonDataManager profile = CommonDataManager.Instance;
        // Gives the script below a collection that it can try to rename.
        profile.CreateVehicleCollection("Cats");
        string before = Profile();
        // Writes into whatever the getters return, and asks for a hundred names that do not exist,
        // since a lookup that creates missing entries would also change the profile.
        Run("""
            local profile, progress = CommonDataManager.Instance, AchievementManager.Instance
            local data = profile:GetCommonData()
            data.vehicleCollections, data.controlSetting_v2.overrideKeyList, data.avatarInfo.motto = {}, {}, ("x"):rep(40000)
            profile:GetVehicleCollections()[1].queueName = "Dogs"
            profile:GetSoundSetting().masterVolume_v2 = 1e9
            for i = 1, 100 do
              progress:GetVehicleCamoData("made up " .. i).summerCamo = "x"
              progress:GetCommanderFriendship("made up " .. i)
              progress:AddVehicleExp(5, "made up " .. i)
            end
            """);
        Assert.Equal(before, Profile());
        // 1 << 20 is 1,048,576 characters in a single flag.
        Assert.Contains("too much", Assert.Throws<LuaException>(() => Run("CommonDataManager.Instance:SetFlag(('x'):rep(1 << 20))")).Message);

        // Clears any question still open, so that the next one is about the motto.
        GameDialog.Hide();
        Run("CommonDataManager.Instance:SetAvatarMotto('Hold the line')");
        // The question carries the name of the mod that asks. The profile stays as it was until
        // the player agrees.
        Assert.Equal(LocalizationManager.Label("Test mod", LocalizationManager.Format("ChangeNamed", LocalizationManager.Get("Motto"))), GameDialog.Question);
        Assert.Equal(before, Profile());
        Agree();
        Assert.Equal("Hold the line", profile.GetAvatarInfo().motto);

        // The call from C# takes effect at once, whereas the script's reset merely raises a
        // question. Nobody agrees here, so the 5 remain.
        AchievementManager.Instance.AddCommanderFriendship("vogel", 5);
        Run("AchievementManager.Instance:ResetCommanderFriendship('vogel')");
        Assert.Contains(LocalizationManager.Format("LoseFriendship", "Paul Vogel"), GameDialog.Question);
        Assert.Equal(5, AchievementManager.Instance.GetCommanderFriendship("vogel"));

        // The script renames its copy before it asks for removal. The question must still show the
        // real name, or the player would agree to something else.
        Run("local cats = CommonDataManager.Instance:GetVehicleCollections()[1] cats.queueName = 'Rubbish' CommonDataManager.Instance:RemoveVehicleCollection(cats)");
        Assert.Contains("Cats", GameDialog.Question);

        // Rules applied by a script hold as long as its owner: 3 is in force until End, which
        // brings back the player's own value.
        Run("local rules = CommonDataManager.Instance:GetGameModeSetting() rules.repairTimeCoff = 3 rules:ApplyGameModeSetting()");
        Assert.Equal(3, GameDataManager.RepairTimeCoff);
        _owner.End();
        Assert.Equal(profile.GetGameModeSetting().repairTimeCoff, GameDataManager.RepairTimeCoff);
        // With offline mode off, applying the profile must leave the 2 set here alone.
        GameDataManager.OfflineMode.Set(false);
        GameDataManager.RepairTimeCoff = 2;
        profile.ApplySettings();
        Assert.Equal(2, GameDataManager.RepairTimeCoff);

        // Joins the stored data with the camouflage names and the experience of one made-up
        // vehicle, so entries added by the script would show in the comparison.
        string Profile() => RecordJson.Write(profile.GetCommonData()) + string.Join(',', AchievementManager.Instance.GetAllCamoData().Select(static camo => camo.vehicleName)) + AchievementManager.Instance.GetVehicleExp("made up 1");
    }

    [Fact]
    public void One_no_is_enough_for_all_that_a_mod_asks()
    {
        GameDialog.Hide();
        // This question comes from the game, not from the mod, so refusing the mod must not answer
        // it.
        GameDialog.ShowConfirm("Leave?", null, hasCancel: true);
        // Sixteen requests, fifteen collections and a popup, are settled by a single cancel. The
        // callback of the popup still gets its answer, false.
        Run("for i = 1, 15 do CommonDataManager.Instance:CreateVehicleCollection('Row ' .. i) end UIAPI.ShowPopup('Ready?', true, function(isReady) answer = isReady end)");
        Answer(static dialog => dialog.CancelButton);
        Assert.Equal("Leave?", GameDialog.Question);
        Assert.Equal(false, Run("return answer"));
    }

    /// <summary>New records with the player's data that scripts can reach have to be marked as copied, or scripts could write into them.</summary>
    [Fact]
    public void Scripts_get_copies_of_all_that_is_kept_for_the_player()
    {
        // Walks the types reachable from the three roots through public fields, array elements and
        // generic arguments. Adding to this set is part of the filter, so each type is pushed once
        // and types that refer to each other do not loop forever.
        var seen = new HashSet<Type>();
        var open = new Stack<Type>([typeof(CommonData), typeof(AchievementData), typeof(DIYMapUserDefined)]);
        while (open.TryPop(out Type? type))
        {
            foreach (Type held in type.IsArray ? [type.GetElementType()!] : type.GetGenericArguments().Concat(type.GetFields().Select(static field => field.FieldType)).Where(held => !held.IsValueType && seen.Add(held)))
                open.Push(held);
        }

        Type[] within = [typeof(DIYMapUserDefined.Rule), typeof(MapItemExtraInfo), typeof(DIYMapSceneInfo)];
        // Makes sure that the walk reaches nested records; otherwise the check below could pass on
        // an almost empty set.
        Assert.Contains(typeof(SoundSetting), seen);
        // A type passes if it has no script attribute or is marked as copied. Types from other
        // assemblies, such as strings and lists, are left out.
        Assert.All(seen.Except(within).Where(static type => type.Assembly == typeof(CommonData).Assembly), static type =>
            Assert.True(type.GetCustomAttribute<LuaApiAttribute>() is null or { IsCopied: true }, type.Name));
    }

    [Fact]
    public void A_script_that_listens_to_every_unit_keeps_none_of_them()
    {
        // The inner function captures the unit and is registered on an event of that same unit, so
        // script and game refer to each other. Such a ring must not keep destroyed units alive.
        Run("""
            GameAPI.RegisterOnVehicleLoadedEvent(function(unit)
              unit.OnVehicleDestroyed:AddListener(function() lost = unit.VehicleName end)
            end)
            """);
        // Counted after the script has registered its listener, so the listener itself is part of
        // both figures.
        int held = CountHeldObjects();
        for (int i = 0; i < 3; i++)
        {
            _field.Spawn("t34_85").Object.Destroy();
            _field.Game.Run(0.1f);
        }
        Assert.Equal(held, CountHeldObjects());
    }

    [Fact]
    public void Maps_can_be_put_together_and_stored()
    {
        // Uses the existing store if there is one, since the script reaches it through its
        // Instance.
        if (!UserDIYMapDataManager.IsValid)
            Scene.Create("Maps").Add<UserDIYMapDataManager>();
        // Empties the rules right after handing the design over, while the question is still open.
        // What is stored after consent must still contain the rock, so later changes by the script
        // must not reach it.
        Run("""
            local rule = DIYMapRule.new()
            rule.itemGuid = "some-rock"
            design = DIYMapUserDefined.new()
            design.definedName = "Ridge by script"
            design.rules = { rule }
            local store = UserDIYMapDataManager.Instance
            store.OnAddDIYUserDefined:AddListener(function(added) saved = added.rules[1].itemGuid end)
            store.OnRemoveDIYUserDefined:AddListener(function(name) deleted = name end)
            store:SetDIYUserDefined(design, true)
            design.rules = {}
            """);
        Assert.Null(Run("return saved"));
        Agree();
        Run("""
            design = UserDIYMapDataManager.Instance:GetUserDefine("Ridge by script")
            DIYMapSerializationUtil.AsyncDeserializeToCurrentScene(design, function(done, all) progress = done .. "/" .. all end, true, function(left) missing = #left.rules end)
            """);
        Assert.Equal("some-rock", Run("return saved"));
        // Nil does not match 1L, so this waits for the final callback. The one rule is reported as
        // left over, yet the progress counts it as done: 1/1.
        _field.Game.RunUntil(() => Run("return missing") is 1L, atMostSeconds: 2);
        Assert.Equal("1/1", Run("return progress"));

        // The player must agree, since he may have built the map himself.
        Run("UserDIYMapDataManager.Instance:DeleteDIYUserDefined('Ridge by script')");
        Assert.Contains("Ridge by script", GameDialog.Question);
        Assert.Null(Run("return deleted"));
        Agree();
        Assert.Equal("Ridge by script", Run("return deleted"));
    }

    [Fact]
    public void A_mod_fills_no_more_of_the_profile_than_its_share_and_clears_nobody_elses()
    {
        // Written from C#, outside the mod's share. It must neither use up that share nor be
        // cleared with it.
        StorageAPI.SetStringValue("Screen", "Note", new string('x', 1 << 20));
        // Each text has 262,144 characters. Three make 786,432 and fit; a fourth would bring the
        // sum to 1,048,576 and is refused, as are the later ones.
        Assert.Equal(3L, Run("""
            local kept = 0
            for i = 1, 20 do if pcall(StorageAPI.SetStringValue, "Mod", "Text " .. i, ("x"):rep(1 << 18)) then kept = kept + 1 end end
            return kept
            """));
        // Replacing a text with a shorter one works although the share is nearly full.
        Assert.Equal("short", Run("StorageAPI.SetStringValue('Mod', 'Text 1', 'short') return StorageAPI.GetStringValue('Mod', 'Text 1', '')"));
        Assert.Equal("", Run("CommonDataManager.Instance:ClearProperties() return StorageAPI.GetStringValue('Mod', 'Text 2', '')"));
        // The mod's clearing has removed its own text above, but this one keeps its full length.
        Assert.Equal(1 << 20, StorageAPI.GetStringValue("Screen", "Note", "").Length);
    }

    [Fact]
    public void A_trigger_tells_who_comes()
    {
        Run("""
            MeshAPI.CreateSphereTriggerBox(0, 0, 30, 8, function(collider)
              local found, unit = VehicleAPI.TryGetBaseInitSystemFromSceneNode(collider)
              if found then visitor = unit.VehicleName end
            end, nil)
            """);
        VehicleInitSystem tank = _field.Spawn("t34_85", isPlayer: true);
        // The tank must start outside the trigger, otherwise driving into it would prove nothing.
        Assert.Null(Run("return visitor"));
        _field.Game.Hold(Key.W);
        _field.Game.RunUntil(() => Run("return visitor") is not null, atMostSeconds: 12);
        Assert.Equal(tank.VehicleName, Run("return visitor"));
    }

    [Fact]
    public void Whatever_a_script_takes_is_given_back_when_it_ends()
    {
        // Other parts of the game may listen as well, so the test compares with this starting
        // figure rather than with zero.
        int listeners = VtrEventManager.ListenerCount;
        Run("""
            InputAPI.RegisterKeyInput("Test", "k", function() end)
            ModeAPI.RegisterPickVehicleCallBack(function() end)
            zone = CaptureZoneAPI.AddCaptureZone("Test", 0, 0, 0, 10)
            CustomOptionUIAPI.ToggleUI(true)
            """);
        // Single also fails if more than one key is bound.
        Assert.Equal(("Test", 1, listeners + 1), (InputAPI.GetBindings().Single().Key, CaptureZoneAPI.GetCaptureZoneInfos().Length, VtrEventManager.ListenerCount));
        // The script undoes nothing itself: ending its owner has to remove the key, the zone and
        // the listener.
        _owner.End();
        Assert.Equal((0, 0, listeners), (InputAPI.GetBindings().Count, CaptureZoneAPI.GetCaptureZoneInfos().Length, VtrEventManager.ListenerCount));
    }

    [Fact]
    public void A_script_has_marks_of_its_own()
    {
        // The template is looked up on this screen, so it has to be open first.
        _field.Game.RunUntil(() => _field.Game.IsOpen<GameMainUICtrl>(), atMostSeconds: 5);
        CanvasGameComponent screen = _field.Game.Screen<GameMainUICtrl>();
        SceneObject canvas = screen.sceneObject!;
        UIPoolComponent pool = UIAPI.GetUIPool(canvas, "#txt_ReplayTemplate");
        Control mark = pool.Get();
        UIAPI.SetText(mark, "", "Here");
        UIAPI.SetPosition(mark, new Vector2(30, 40));
        Assert.Equal(("Here", 30, 40), (((TextBlock)mark).Text, Canvas.GetLeft(mark), Canvas.GetTop(mark)));
        pool.Release(mark);
        // A released mark is handed out again instead of a new one, so a script must not go on
        // using a mark that it has released.
        Assert.Same(mark, pool.Get());
        pool.Dispose();
        Assert.Throws<ArgumentException>(() => UIAPI.GetUIPool(canvas, "nothing"));
    }

    [Fact]
    public void A_script_cannot_take_the_game_apart()
    {
        string[] attempts =
        [
            "TransformAPI.Destroy(CameraAPI.GetCameraTransform().Root.Object.nothing)", "GameTime.Scale = 0", "CommonDataManager.Instance:GetHttpHandler()",
            "AssetBundleManager.GetModDir()", "CommonDataManager.Instance:GetMiscSetting().httpProxyUrl = 'x'", "SoundAPI.PlayOneShot('../x', 0, 0, 0)",
            "StorageAPI.SetStringValue('ArmyWeaponLoadout', 'Presets', '')", "for i = 1, 99 do UIAPI.ShowPopup('Answer ' .. i, true, nil) end"
        ];
        // Each attempt runs as a script of its own, so one failure cannot stand in for another.
        Assert.All(attempts, attempt => Assert.Throws<LuaException>(() => Run(attempt)));
        // Called from C#, the refusal arrives as the plain exception, not wrapped in a Lua error.
        Assert.Throws<ArgumentException>(() => TransformAPI.Destroy(GamePreLoadRoot.Instance.Object));
    }

    private void Agree() => Answer(static dialog => dialog.ConfirmButton);

    private void Answer(Func<GameDialog_ViewBinding, Button> button)
    {
        // A question may come a little later than the script that causes it, and the loading panel
        // may still be shown then, so this waits for both before it clicks.
        _field.Game.RunUntil(static () => GameDialog.IsAsking && !UDocUIManager.Instance.IsUIShown(UDocUIEnum.LOADING_PANEL), atMostSeconds: 10);
        _field.Game.LetSettle();
        _field.Game.Click(button(_field.Game.View<GameDialog_ViewBinding>()));
    }

    private int CountHeldObjects()
    {
        // Collects on the .NET side first and lets finalizers finish, then gives the game a
        // moment, and collects in Lua last. In another order, objects that are already released
        // could still be counted.
        GC.Collect();
        GC.WaitForPendingFinalizers();
        _field.Game.Run(0.1f);
        AssetBundleManager.LuaEnv.CollectGarbage();
        return AssetBundleManager.LuaEnv.HeldObjects;
    }

    private object? Run(string script)
    {
        _globals ??= AssetBundleManager.LuaEnv.CreateGlobals();
        // An ended owner is replaced by a new one for each call, so results can still be read from
        // the same globals.
        return AssetBundleManager.LuaEnv.Run(script, "test.lua", _globals, _owner.HasEnded ? new LuaOwner("Reader") : _owner);
    }
}
