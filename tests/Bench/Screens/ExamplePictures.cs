/*
 * Boots the game in a window, logs in offline and writes a JPEG of each example design to a
 * folder. Run starts Photograph, which goes on in the frames that window.Run drives. When
 * Photograph ends it closes the window; that lets Run return and collect the result.
 */
using Vantrel.Core;
using Vantrel.Core.Data;
using Vantrel.Engine;
using Vantrel.Tests.GameMode;
using Vantrel.Tests.UI.Framework;

namespace Vantrel.Bench.Screens;

/// <summary>Photographs the example designs as the workshop does, for the content builder.</summary>
internal sealed class ExamplePictures : Benchmark
{
    public override string Name => "example-pictures";
    public override string Summary => "pictures of the example designs (--to content/workshop/examples)";

    public override void Run(Options options)
    {
        UiToolkit.Start(() => new GameTheme());
        using var window = new GameWindow(new DisplayOptions("Tarnhold: examples"));
        GameStart.Boot(new Edition { ClientType = EClientType.Definition });
        Task work = Photograph(window, Directory.CreateDirectory(options.Text("--to") ?? "out/pictures").FullName);
        window.Run();
        // Rethrows whatever stopped Photograph, which would otherwise go unnoticed in the task.
        work.GetAwaiter().GetResult();
    }

    private static async Task Photograph(GameWindow window, string folder)
    {
        try
        {
            // One limit of three minutes covers both waits together; the rendering below does not
            // use it.
            using var patience = new CancellationTokenSource(TimeSpan.FromMinutes(3));
            await Frame.Until(static () => GameRoot.IsValid && BattleSteps.IsShown(UDocUIEnum.LOGIN_PANEL), patience.Token);
            PlayerHands.OpenView<LoginPanel_ViewBinding>().OfflineLoginButton.RaiseEvent(new Avalonia.Interactivity.RoutedEventArgs(Avalonia.Controls.Button.ClickEvent));
            await Frame.Until(static () => AbstractStartUp.IsRuntimeLoaded, patience.Token);
            // Ordinal order makes the sequence the same under every culture.
            foreach (string path in Directory.EnumerateFiles(Path.Combine(GamePaths.GameData, "examples"), "*.yaml").Order(StringComparer.Ordinal))
            {
                DIYUserDefined design = DesignFile.Read(File.ReadAllBytes(path))!;
                // A design that gives no picture is skipped. The file is named after the design,
                // not its source file, so of two designs with one name the later replaces the
                // earlier.
                if (await DesignThumbnail.AsyncRender(design) is { } picture)
                    File.WriteAllBytes(Path.Combine(folder, design.definedName + ".jpg"), picture);
            }
        }
        finally
        {
            // Also runs after a failure, as the window's loop would otherwise go on and the error
            // would not be reported.
            window.Close();
        }
    }
}
