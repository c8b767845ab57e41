/*
 * Publishes packages on a server started within the test, points a headless game at it, and
 * follows them through listing, download, installation and blocking. A test first calls Publish
 * for its packages and then Start, which writes the server list, accepts the privacy prompt and
 * creates the game. The game has two ways to the server, the web side and a direct link, and Start
 * lets a test break the first alone. Dispose takes back what outlives the game.
 */
using Frontend.Runtime.Impl.WorkshopImpl;
using Frontend.Runtime.Impl.WorkshopImpl.Helper.Payload;
using Frontend.Runtime.Impl.WorkshopImpl.Manager;
using Frontend.Runtime.Impl.WorkshopImpl.UI.WorkshopUdoc;
using Microsoft.Extensions.DependencyInjection;
using Vantrel.Core;
using Vantrel.Engine;
using Vantrel.Server;
using Vantrel.Tests.UI.Framework;
using Xunit;

namespace Vantrel.Tests.WorkshopOnline;

/// <summary>The game and a real server, over loopback.</summary>
public sealed class WorkshopServerTests : IDisposable
{
    private readonly TestServer _server = TestServer.StartAsync().GetAwaiter().GetResult();
    /// <summary>
    /// Set by Start. Dispose uses it too, so each test has to call Start.
    /// </summary>
    private HeadlessGame _game = null!;

    private static WorkshopService Workshop => WorkshopService.Instance;
    private NetWorkshop_ViewBinding Screen => _game.View<NetWorkshop_ViewBinding>();

    public void Dispose()
    {
        // The game goes first, so that it does not run on without its server. The server list, the
        // configuration and the accepted prompt are kept outside the game object and would
        // otherwise reach the next test.
        _game.Dispose();
        File.Delete(Path.Combine(GamePaths.User, Servers.FileName));
        Servers.Configure([]);
        KeyValueStore.Shared.Delete("EULA_ACCEPT");
        _server.DisposeAsync().AsTask().GetAwaiter().GetResult();
    }

    [Fact]
    public void A_subscribed_package_arrives_with_what_it_needs_and_goes_again_when_it_is_blocked()
    {
        Publish("parts");
        Publish("tank", needs: "parts");
        Start(_server.Address);
        _game.RunUntil(() => Workshop.ModPackageList.Count == 2, 20);
        Assert.False(Screen.Overlay.IsVisible);

        UDocUIManager.Instance.ShowGameComponentUI(UDocUIEnum.NET_WORKSHOP);
        _game.RunUntil(() => !Screen.Loading.IsVisible, 10);
        Avalonia.Controls.Control card = Screen.ModGrid.Children.Single(card => UDocUIUtil.FindElement<Avalonia.Controls.TextBlock>(card, "mod-name")!.Text == "Name of tank");
        _game.Click(UDocUIUtil.FindElement<Avalonia.Controls.Button>(card, "mod-subscribe-btn")!);
        // Only the tank was clicked, yet two packages are installed: the one it needs has come
        // along.
        _game.RunUntil(static () => Workshop.Subs.GetInstalled().Count == 2 && PackageArchive.InGame.Contains("tank"), 30);
        Assert.Contains("parts", PackageArchive.InGame);
        Assert.Empty(Directory.GetFiles(WorkshopDownloadCache.Dir));
        _game.Run(0.5f);
        Assert.Equal("2/2", Screen.ProgressFileCountLabel.Text);
        Assert.Empty(_game.Errors);

        // The second name belongs to no package and must do no harm.
        Workshop.Remote.HandleBlocks(["tank", "nothing"]);
        _game.RunUntil(static () => !PackageArchive.InGame.Contains("tank"), 10);
        // The needed package stays subscribed although the one that brought it in is gone.
        Assert.Equal("parts", Assert.Single(Workshop.Subs.All).guid);
        Assert.False(Directory.Exists(WorkshopPackageInstaller.GetInstallFolder("tank")));
    }

    [Fact]
    public void With_the_web_side_gone_the_list_comes_over_the_link()
    {
        Publish("parts");
        // Nothing is expected to answer at this web address, while the link still gets the port of
        // the running server.
        Start("http://127.0.0.1:1");
        _game.RunUntil(() => Workshop.ModPackageList.Count == 1, 30);
        Assert.Equal("Name of parts", Workshop.ModPackageList[0].DisplayName);
        Assert.NotEqual(0, Falls());

        // Now the link is asked first.
        int falls = Falls();
        // No package matches this query, so the emptied list shows that the answer has arrived. An
        // unchanged count of falls proves that the web side was not tried again.
        SendWorkshopMessageHelper.CmdQueryModPackage(0, "nothing");
        _game.RunUntil(() => Workshop.ModPackageList.Count == 0, 10);
        Assert.Equal(falls, Falls());
    }

    /// <summary>
    /// Each failed web query logs an error with this prefix, so counting them tells which way a
    /// query took.
    /// </summary>
    private int Falls() => _game.Errors.Count(static error => error.StartsWith("[WorkshopQuery] https path failed"));

    /// <summary>
    /// The list has to be on the disk and the prompt accepted before the game starts.
    /// </summary>
    private void Start(string web)
    {
        File.WriteAllText(Path.Combine(GamePaths.User, Servers.FileName), RecordJson.Write(new Servers.ServerList
        {
            servers = [new ServerEntry { web = web, workshopHost = "127.0.0.1", workshopPort = _server.App.Services.GetRequiredService<PackageLinkHost>().Port }]
        }));
        Servers.Configure([]);
        PrivacyPromptCtrl.Accept();
        _game = HeadlessGame.Start(1, isPaced: true);
        _game.RunUntil(() => AbstractStartUp.IsRuntimeLoaded, 60);
    }

    private void Publish(string guid, int version = 1, string? needs = null)
    {
        string file = Path.Combine(_server.Data, "upload");
        File.WriteAllBytes(file, PackageArchive.Make(guid, version, needs));
        using IServiceScope scope = _server.App.Services.CreateScope();
        Publisher publisher = scope.ServiceProvider.GetRequiredService<Publisher>();
        // Waiting here keeps the service scope alive until the publisher is done, and makes the
        // package available before the test goes on.
        Work.Aside(() => publisher.PublishAsync(null, file, $"Universal_{guid}.modpack", new PublishForm())).GetAwaiter().GetResult();
    }
}
