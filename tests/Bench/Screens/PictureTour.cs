using System.Runtime.CompilerServices;
using Avalonia;
using Avalonia.Controls;
using Avalonia.Interactivity;
using Avalonia.Media.Imaging;
using Vantrel.Core;
using Vantrel.Engine;
using Vantrel.Tests.GameMode;
using Vantrel.Tests.UI.Framework;

namespace Vantrel.Bench.Screens;

/// <summary>Base of benches that play the game and save pictures of what a player sees.</summary>
internal abstract class PictureTour : Benchmark
{
    /// <summary>Options of all tours, for the summary.</summary>
    protected const string CommonOptions = "--to FOLDER, --size 1280x720, --language en, --flat";

    private string _folder = "";
    private HeadlessGame? _flat;
    private ELangOption[] _languages = [];

    /// <summary>The condition that the tour waits for, for the message when it is never met.</summary>
    private static string _awaited = "";

    /// <summary>Whether the tour runs without a graphics device, so that its pictures do not show the world.</summary>
    protected bool IsFlat => _flat is not null;

    /// <summary>Prefix of the names of the next pictures.</summary>
    protected string Prefix { get; set; } = "";

    /// <summary>Edition of the game, for instance with other vehicles.</summary>
    protected virtual Edition Edition => new();

    /// <summary>Whether the game runs in real time even without a window. True for tours that talk to a server.</summary>
    protected virtual bool IsPaced => false;

    public override void Run(Options options)
    {
        int[] sides = [.. (options.Text("--size") ?? "1280x720").Split('x').Select(int.Parse)];
        var size = new Int2(sides[0], sides[1]);
        _folder = Directory.CreateDirectory(options.Text("--to") ?? "out/pictures").FullName;
        if (options.Has("--flat"))
        {
            RunFlat(options, size);
            return;
        }

        UiToolkit.Start(() => new GameTheme());
        using var window = new GameWindow(new DisplayOptions($"Tarnhold: {Name}"));
        SceneHost.Current.Service<DisplayService>().Display.SetSize(size);
        GameStart.Boot(Edition);
        Task tour = Take(options, window.Close);
        window.Run();
        tour.GetAwaiter().GetResult();
    }

    protected static void Press(Control button) => button.RaiseEvent(new RoutedEventArgs(Button.ClickEvent));

    /// <summary>Waits for a condition without rendering the world: without a GPU, that would take most of the time.</summary>
    protected static async Task Until(Func<bool> isThere, [CallerArgumentExpression(nameof(isThere))] string what = "")
    {
        _awaited = what;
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

    /// <summary>Whether a part of the tour is wanted. <c>--only a,b</c> leaves out all others.</summary>
    protected static bool IsWanted(Options options, string part) => options.Text("--only")?.Split(',').Contains(part) ?? true;

    /// <summary>Called at the start screen.</summary>
    protected virtual Task ShowStart(Options options) => Task.CompletedTask;

    /// <summary>Called in the garage.</summary>
    protected abstract Task Show(Options options);

    protected async Task Keep(string name, int frames = 5)
    {
        for (int i = 0; i < frames; i++)
            await Frame.Drawn();
        if (_flat is not null)
        {
            await KeepFlat(_flat, name);
            return;
        }

        if (await SceneHost.Current.Service<RenderPipeline>().CaptureAsync() is { } picture)
            File.WriteAllBytes(Path.Combine(_folder, $"{Name}-{Prefix}{name}.png"), picture.ToPng());
    }

    /// <summary>Runs without a window and without drawing the world: in a fraction of the time, and with a list of faulty texts.</summary>
    private void RunFlat(Options options, Int2 size)
    {
        using HeadlessGame game = HeadlessGame.StartAsPlayer(1, Edition, new NullDevice(keepsPixels: true), IsPaced);
        game.Display.SetSize(size);
        _flat = game;
        Task tour = Take(options, static () => { });
        try
        {
            game.RunUntil(() => tour.IsCompleted, atMostSeconds: 3600);
        }
        catch (TimeoutException timeout)
        {
            throw new TimeoutException($"The tour still waits for: {_awaited}", timeout);
        }

        tour.GetAwaiter().GetResult();
    }

    private async Task KeepFlat(HeadlessGame game, string name)
    {
        // Wait for the fade-ins, which follow the wall clock.
        for (int i = 0; i < 8; i++)
        {
#pragma warning disable RS0030 // The frames are shorter than the time that they simulate.
            Thread.Sleep(50);
#pragma warning restore RS0030
            await Frame.Drawn();
        }

        ELangOption own = _languages[0];
        foreach (ELangOption language in _languages)
        {
            if (language != own)
            {
                LocalizationManager.ChangeLanguage(language);
                await Frame.Drawn();
                await Frame.Drawn();
            }

            string place = $"{Name}-{Prefix}{name}-{language}";
            foreach (string fault in ScreenReader.FaultsOf(game.Ui()))
                Console.WriteLine($"{place}: {fault}");
            Int2 size = game.Display.PixelSize;
            using var picture = new RenderTargetBitmap(new PixelSize(size.X, size.Y), new Avalonia.Vector(96, 96) * game.Ui().Scale);
            picture.Render(game.Ui().Root);
            picture.Save(Path.Combine(_folder, $"{place}.png"), PngBitmapEncoderOptions.Default);
        }

        if (_languages.Length > 1)
            LocalizationManager.ChangeLanguage(own);
    }

    private async Task Take(Options options, Action end)
    {
        try
        {
            await Until(() => GameRoot.IsValid && BattleSteps.IsShown(UDocUIEnum.LOGIN_PANEL));
            _languages = [.. (options.Text("--language") ?? "en").Split(',').Select(Enum.Parse<ELangOption>)];
            LocalizationManager.ChangeLanguage(_languages[0]);
            await ShowStart(options);
            LoginPanel_ViewBinding login = PlayerHands.OpenView<LoginPanel_ViewBinding>();
            Press(login.OfflineLoginButton);
            await Until(() => AbstractStartUp.IsRuntimeLoaded);
            Press(login.PlayButton);
            await Until(() => BattleSteps.IsShown(UDocUIEnum.GARAGE_PANEL) && GarageManager.Instance.GetVehicle() is { IsLoaded: true });
            await Show(options);
        }
        finally
        {
            end();
        }
    }
}
