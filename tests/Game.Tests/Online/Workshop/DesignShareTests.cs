/*
 * Shares designs of vehicles and maps from a headless game through a server that runs in the test,
 * and takes them back by code. The constructor registers a player, starts the game and builds a
 * tank; Share uploads it, confirms the dialog and returns the code from the clipboard. The game
 * moves only while a test steps it, so results are awaited with RunUntil or ResultOf. Saved shows
 * whether the player's store holds a design of that name, which is both a signal that an import is
 * done and the reason for the cleanup in Dispose.
 */
using System.Numerics;
using Avalonia.Controls;
using Frontend.Runtime.Impl.WorkshopImpl;
using Frontend.Runtime.Impl.WorkshopImpl.Manager;
using Vantrel.Core;
using Vantrel.Core.Data;
using Vantrel.Core.Delegate;
using Vantrel.Core.GameMode;
using Vantrel.Engine;
using Vantrel.Tests.Assets;
using Vantrel.Tests.Services;
using Vantrel.Tests.UI.Framework;
using Vantrel.Tests.Workshop;
using Xunit;

namespace Vantrel.Tests.WorkshopOnline;

/// <summary>Designs are shared on a real server, and imported by their codes.</summary>
public sealed class DesignShareTests : IDisposable
{
    private readonly OnlineHome _home = new();
    private readonly HeadlessGame _game;
    private readonly DIYUserDefined _design;

    public DesignShareTests()
    {
        _game = _home.Start(_home.Register("Ana"));
        _game.RunUntil(static () => AbstractStartUp.IsRuntimeLoaded, atMostSeconds: 120);
        _design = DesignBuilder.Tank("t34_85").Design;
    }

    private static WorkshopUgcManager Shares => WorkshopService.Instance.UgcMgr;
    private static string Clipboard { get => SceneHost.Current.Service<DisplayService>().Display.Clipboard; set => SceneHost.Current.Service<DisplayService>().Display.Clipboard = value; }
    /// <summary>
    /// Looked up by name at each call, so it turns from null to a value once an import is stored,
    /// and RunUntil can wait on it.
    /// </summary>
    private YamlDIYVehicleInfo? Saved => UserDIYDataManager.Instance.GetYamlVehicleInfo(_design.definedName);

    /// <summary>
    /// The stored design goes first, while the game that holds the manager still runs; tests that
    /// store nothing skip this.
    /// </summary>
    public void Dispose()
    {
        if (Saved is not null)
            UserDIYDataManager.Instance.DeleteDIYUserDefined(_design.definedName);
        _game.Dispose();
        _home.Dispose();
    }

    [Fact]
    public void A_shared_vehicle_is_listed_and_comes_back_whole()
    {
        string code = Share();
        UgcXmlCtrl.Open(UgcCategory.Vehicle);
        _game.RunUntil(() => UDocUIManager.Instance.IsUIShown(UDocUIEnum.UGC_PANEL) && _game.View<UgcPanel_ViewBinding>().UgcList.IsVisible, atMostSeconds: 20);
        Assert.Equal(_design.definedName, Assert.Single(_game.ResultOf(Shares.QueryUgc(WorkshopNetwork.Lobby.EUgcQueryType.EUgcQueryTypeNewest, WorkshopNetwork.Lobby.EUgcType.EUgcTypeVehicle, ""))!).DefinedName);

        Shares.ImportUgc(code);
        _game.RunUntil(() => Saved is not null, atMostSeconds: 30);
        // Rules are compared as JSON, thus by content, since the imported ones are other objects.
        Assert.Equal(RecordJson.Write(_design.rules), RecordJson.Write(_game.ResultOf(Saved!.AsyncGetUserDefined())!.rules));
        Assert.False(UDocUIManager.Instance.IsUIShown(UDocUIEnum.UGC_PANEL));

        // The author can still publish the design, and the next version replaces this one.
        string own = Saved!.GetLoadGUID();
        Assert.NotEqual(_design.guid, own);
        DIYUserDefined next = _design.GetDeepCopied();
        // The copy comes with the GUID of _design and must leave with that of the stored import,
        // although the two differ.
        UserDIYDataManager.Instance.AssignOwnGuid(next);
        Assert.Equal(own, next.guid);
        Assert.Empty(_game.Errors);

        // No game could open a design with such a long description.
        _design.description = new string('x', 10_001);
        // The refusal must show at once, as no step of the game lies between this call and the
        // check.
        NetworkDelegateUtil.UploadUserVehicleDelegate!(_design);
        Assert.Contains("too long", GameDialog.Question);
    }

    /// <summary>A test drive first saves the vehicle, which must not overwrite one of the player's own.</summary>
    [Fact]
    public void A_look_at_a_shared_vehicle_endangers_none_of_the_player_s_own()
    {
        string code = Share();
        // Changed after sharing, so the player's stored design and the shared one have the same
        // name but different rules.
        _design.rules[0].scaleSize = new SerializeVector3(Vector3.One * 2);
        Assert.True(_game.ResultOf(UserDIYDataManager.Instance.SetDIYUserDefined(_design, isCreateThumbnail: false, overwriteWithoutConfirm: true)));
        var workshop = new VehicleDIYGameMode();
        GameModeManager.Instance.StartGameMode(workshop);
        _game.RunUntil(() => workshop.FreeCamSystem is not null, atMostSeconds: 60);
        Shares.PreviewUgc(code);
        _game.RunUntil(() => workshop.GetRules().Count > 0, atMostSeconds: 30);
        // The name is taken by the stored design, so the preview gets a 2 behind it, and a GUID of
        // its own as well.
        Assert.Equal($"{_design.definedName} 2", workshop.CurUserDefined.Get().definedName);
        Assert.NotEqual(Saved!.GetLoadGUID(), workshop.CurUserDefined.Get().guid);
    }

    [Fact]
    public void What_a_shared_vehicle_lacks_here_is_asked_for()
    {
        // Set before Share, so the uploaded design itself names an item that this game lacks.
        _design.rules[^1].itemGuid = "from elsewhere";
        List<BridgeSharedContent>? missing = null;
        void Note(WorkshopBridgeQuerySharedContent query) => missing = query.SharedContents;
        VtrEventManager.AddListener<WorkshopBridgeQuerySharedContent>(Note);
        Shares.ImportUgc(Share());
        _game.RunUntil(() => missing is not null, atMostSeconds: 20);
        VtrEventManager.RemoveListener<WorkshopBridgeQuerySharedContent>(Note);
        Assert.Equal("from elsewhere", Assert.Single(missing!).Guid);
        Assert.Contains(missing![0].Comment, _game.View<GameDialog_ViewBinding>().MessageLabel.Text);
        Assert.Null(Saved);
    }

    [Fact]
    public void The_old_codes_bring_it_back_too()
    {
        string? code = null;
        // A null answer becomes "none", so that a failed export ends the wait too and shows up at
        // the import.
        AccountManager.Instance.ExportShareCode(_design, answer => code = answer ?? "none");
        _game.RunUntil(() => code is not null, atMostSeconds: 20);
        ImportUserDefineCallback answer = _game.ResultOf(AccountManager.Instance.ImportShareCode(code!));
        Assert.Equal(RecordJson.Write(_design.rules), RecordJson.Write(answer.UserDefined!.rules));

        // If the old service does not know a code, the game tries it in the browser for shared designs.
        AccountManager.Instance.ImportShareCode("nonsense").Forget("A wrong code");
        _game.RunUntil(() => GameDialog.Question == LocalizationManager.Get("ErrorCodeShareCodeNotExist"), atMostSeconds: 20);
        AccountManager.Instance.ImportShareCode(Share()).Forget("A code of the browser");
        _game.RunUntil(() => Saved is not null, atMostSeconds: 30);
    }

    [Fact]
    public void The_map_workshop_finds_shared_maps_by_code_and_name()
    {
        var map = new DIYMapUserDefined { definedName = "Gull Harbour", season = MapData.Season.Winter, rules = [new DIYMapUserDefined.Rule { ruleGuid = "a", itemGuid = "a house", itemJson = "{}" }] };
        // The vehicle is shared first, so the lists of maps below also prove that they leave
        // vehicles out.
        string vehicle = Share(), code = Share(() => NetworkDelegateUtil.UploadMapUserDefineDelegate!(map));
        Assert.Equal([code], Codes(AccountManager.Instance.GetNewestMapDefines()));
        Assert.Equal([code], Codes(AccountManager.Instance.SearchMapDefinesByName("harbour")));
        Assert.Equal(MapData.Season.Winter, _game.ResultOf(AccountManager.Instance.ImportMapShareCode(code, isCheckItems: false)).MapUserDefined!.season);
        // The code of the vehicle exists on the server but is no map, and must fail with the same
        // reason as an unknown one.
        foreach (string wrong in new[] { "nonsense", vehicle })
            Assert.Equal(LocalizationManager.Get("ErrorCodeShareCodeNotExist"), _game.ResultOf(AccountManager.Instance.ImportMapShareCode(wrong, isCheckItems: false)).ErrorReason);

        IEnumerable<string?> Codes(Task<List<MapShareBrowseItem>?> maps) => _game.ResultOf(maps)!.Select(static map => map.ShareCode);
    }

    private string Share() => Share(() => NetworkDelegateUtil.UploadUserVehicleDelegate!(_design));

    private string Share(Action upload)
    {
        // Emptied first, because the wait below ends at any text: the code of an earlier Share
        // would otherwise be returned again.
        Clipboard = "";
        upload();
        _game.Run(0.1f);
        _game.Click(_game.View<GameDialog_ViewBinding>().ConfirmButton);
        _game.RunUntil(static () => Clipboard.Length > 0, atMostSeconds: 20);
        return Clipboard;
    }
}
