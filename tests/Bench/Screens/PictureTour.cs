using Avalonia.Controls;
using Avalonia.Interactivity;
using Vantrel.Core;
using Vantrel.Engine;
using Vantrel.Tests.GameMode;
using Vantrel.Tests.UI.Framework;

namespace Vantrel.Bench.Screens;

/// <summary>Plays the game in a window, from the garage on, and keeps pictures of what a player sees.</summary>
internal abstract class PictureTour : Benchmark
{
    /// <summary>What all tours understand, for the summary.</summary>
    protected const string CommonOptions = "--to FOLDER, --size 1280x720, --language en";

    private string _folder = "";

    /// <summary>Of the names of the pictures that come next.</summary>
    protected string Prefix { get; set; } = "";

    /// <summary>Vehicles to play with and the like.</summary>
    protected virtual Edition Edition => new();

    public override void Run(Options options)
    {
        UiToolkit.Start(() => new GameTheme());
        using var window = new GameWindow(new DisplayOptions($"Tarnhold: {Name}"));
        int[] size = [.. (options.Text("--size") ?? "1280x720").Split('x').Select(int.Parse)];
        SceneHost.Current.Service<DisplayService>().Display.SetSize(new Int2(size[0], size[1]));
        GameStart.Boot(Edition);
        _folder = Directory.CreateDirectory(options.Text("--to") ?? "out/pictures").FullName;
        Task tour = Take(options, window);
        window.Run();
        tour.GetAwaiter().GetResult();
    }

    protected static void Press(Control button) => button.RaiseEvent(new RoutedEventArgs(Button.ClickEvent));

    /// <summary>The world is not drawn meanwhile: without a graphics card that takes most of the time.</summary>
    protected static async Task Until(Func<bool> isThere)
    {
        using var patience = new CancellationTokenSource(TimeSpan.FromMinutes(10));
        var masks = new Dictionary<Camera, LayerMask>();
        while (!isThere())
        {
            if (CamManager.IsValid && CamManager.Instance.GetGameCamera() is { } camera && masks.TryAdd(camera, camera.CullingMask))
                camera.CullingMask = LayerMask.None;
            await Frame.Next(patience.Token);
        }

        foreach ((Camera camera, LayerMask mask) in masks)
            camera.CullingMask = mask;
    }

    /// <summary>With <c>--only a,b</c> a tour leaves out the rest.</summary>
    protected static bool IsWanted(Options options, string part) => options.Text("--only")?.Split(',').Contains(part) ?? true;

    /// <summary>Called at the start screen.</summary>
    protected virtual Task ShowStart(Options options) => Task.CompletedTask;

    /// <summary>Called in the garage.</summary>
    protected abstract Task Show(Options options);

    protected async Task Keep(string name, int frames = 5)
    {
        for (int i = 0; i < frames; i++)
            await Frame.Drawn();
        if (await SceneHost.Current.Service<RenderPipeline>().CaptureAsync() is { } picture)
            File.WriteAllBytes(Path.Combine(_folder, $"{Name}-{Prefix}{name}.png"), picture.ToPng());
    }

    private async Task Take(Options options, GameWindow window)
    {
        try
        {
            await Until(() => GameRoot.IsValid && BattleRoad.IsShown(UDocUIEnum.LOGIN_PANEL));
            LocalizationManager.ChangeLanguage(Enum.Parse<ELangOption>(options.Text("--language") ?? "en"));
            await ShowStart(options);
            LoginPanel_ViewBinding login = PlayerHands.OpenView<LoginPanel_ViewBinding>();
            Press(login.OfflineLoginButton);
            await Until(() => AbstractStartUp.IsRuntimeLoaded);
            Press(login.PlayButton);
            await Until(() => BattleRoad.IsShown(UDocUIEnum.GARAGE_PANEL) && GarageManager.Instance.GetVehicle() is { IsLoaded: true });
            await Show(options);
        }
        finally
        {
            window.Close();
        }
    }
}
