/*
 * Tests the debug server over real HTTP requests: its routing, its refusals, and the tools that
 * inspect the game, drive the screens, build maps and send input. A DebugClient with its own game
 * serves each test. Asking a question also runs frames, so game time may pass during a request;
 * where a test depends on an effect, it runs the game explicitly before it looks. Several tests
 * change state in an order that matters, such as going online after a pause or saving a map before
 * loading it.
 */
using System.Net;
using System.Net.Sockets;
using System.Numerics;
using System.Text;
using System.Text.Json.Nodes;
using Avalonia.Controls;
using Avalonia.Interactivity;
using Avalonia.VisualTree;
using Vantrel.Core;
using Vantrel.Core.GameMode;
using Vantrel.Core.DebugServer;
using Vantrel.Engine;
using Vantrel.Tests.UI.Framework;
using Xunit;

namespace Vantrel.Tests.DevTools;

public sealed class DebugServerTests : IDisposable
{
    private readonly DebugClient _client = new();

    public void Dispose()
    {
        _client.Dispose();
        // Ending the game must stop the server as well, otherwise it would keep its port while the
        // next test starts.
        Assert.False(GameDebugServer.IsRunning);
    }

    [Fact]
    public void It_answers_by_path_whatever_the_method_and_names_what_it_does_not_know()
    {
        // The first line is a heading, so the routes start at index 1.
        string[] help = _client.Ask("help").Split('\n', StringSplitOptions.RemoveEmptyEntries);
        Assert.StartsWith("  /help              this text", help[1]);
        // The address already ends with a slash, so this asks for "//help", which must be answered
        // alike.
        Assert.Equal(help, _client.Ask("/help").Split('\n', StringSplitOptions.RemoveEmptyEntries));
        // The text ends with a line break, so splitting it yields one empty piece too many, which
        // the subtraction takes off.
        Assert.Equal(help.Length, _client.Send(new HttpRequestMessage(HttpMethod.Post, _client.Address + "help") { Content = new StringContent("x") }).Text.Split('\n').Length - 1);

        // The bare root, another letter case and a trailing slash are not forgiven, and the error
        // repeats the path as it was asked.
        foreach (string unknown in (string[])["", "Help", "help/"])
        {
            (HttpStatusCode status, string text) = _client.Send(new HttpRequestMessage(HttpMethod.Get, _client.Address + unknown));
            Assert.Equal(HttpStatusCode.NotFound, status);
            Assert.Equal($$"""{"ok":false,"error":"Unknown endpoint: {{unknown}}. GET /help lists all endpoints."}""", text);
        }
    }

    [Fact]
    public void Every_route_answers_a_question_without_arguments_and_one_with_nonsense()
    {
        const string Nonsense = "?path=entity/1/0/%00&value=NaN&count=x&depth=-9&name=%22&x=Infinity&y=1e99&key=4711&buttons=999&lx=NaN&ruleGuid=..&json=%7B&pos=1,2&width=-1&arg=1";
        // The routes come from the help text itself, so a new route listed there is tested without
        // a change here.
        foreach (string line in _client.Ask("help").Split('\n', StringSplitOptions.RemoveEmptyEntries).Skip(1))
        {
            string route = line.Split(' ', StringSplitOptions.RemoveEmptyEntries)[0].TrimStart('/');
            // What the answer says does not matter, since many routes must refuse; an empty reply
            // or a logged error is what fails.
            Assert.NotEmpty(_client.Ask(route));
            Assert.NotEmpty(_client.Ask(route + Nonsense));
        }

        // The loop may have left the game paused.
        _client.Ask("unpause");
        Assert.Empty(_client.Game.Errors);
    }

    /// <summary>
    /// Each row adds one header to a request that would otherwise work. Even a Referer from
    /// localhost is refused.
    /// </summary>
    [Theory]
    [InlineData("Origin", "http://example.com")]
    [InlineData("Referer", "http://localhost/")]
    [InlineData("Sec-Fetch-Site", "none")]
    [InlineData("Host", "example.com")]
    public void Whoever_comes_from_a_browser_or_by_another_name_changes_nothing(string header, string value)
    {
        // A pause is easy to observe, so it shows whether a refused request had an effect all the
        // same.
        var message = new HttpRequestMessage(HttpMethod.Get, _client.Address + "pause");
        message.Headers.TryAddWithoutValidation(header, value);
        (HttpStatusCode status, _) = _client.Send(message);
        Assert.NotEqual(HttpStatusCode.OK, status);
        // Gives a pause that was queued in spite of the refusal time to take effect; without these
        // frames the next line could pass too early.
        _client.Game.Run(0.1f);
        Assert.False(RuntimePauseHandler.IsPaused);
    }

    [Fact]
    public void Those_who_stall_or_hang_up_hold_up_nobody()
    {
        using var stalling = new TcpClient("127.0.0.1", GameDebugServer.Port);
        // Announces 1000 bytes but sends 4, and the connection stays open until the test ends, so
        // the server is still owed the rest when the next question comes.
        stalling.GetStream().Write(Encoding.ASCII.GetBytes($"POST /help HTTP/1.1\r\nHost: localhost:{GameDebugServer.Port}\r\nContent-Length: 1000\r\n\r\nhalf"));
        // Hangs up right after asking for a large answer, so the server has nobody to give it to.
        using (var leaving = new TcpClient("127.0.0.1", GameDebugServer.Port))
            leaving.GetStream().Write(Encoding.ASCII.GetBytes($"GET /ui_tree?depth=30 HTTP/1.1\r\nHost: localhost:{GameDebugServer.Port}\r\n\r\n"));

        Assert.StartsWith("Quelt game debug API", _client.Ask("help"));
        Assert.Empty(_client.Game.Errors);
    }

    [Fact]
    public void It_takes_the_next_free_port_and_gives_up_when_there_is_none()
    {
        int port = GameDebugServer.Port;
        Assert.Contains($"localhost:{port}/", RuntimeDebugServer.GetAgentPrompt());
        RuntimeDebugServer.SetEnabled(false);
        // The server is checked after some frames, not directly after the switch.
        _client.Game.Run(0.1f);
        Assert.False(GameDebugServer.IsRunning);

        // Holds the very port that the server had, so a start that may try one port must fail and
        // log the range it tried.
        var squatter = new TcpListener(IPAddress.Loopback, port);
        squatter.Start();
        Assert.False(GameDebugServer.Start(port, 1));
        Assert.Contains(_client.Game.Errors, error => error.Contains($"Failed to start on {port}-{port}"));
        // The port must be free again before the server is switched on.
        squatter.Stop();

        RuntimeDebugServer.SetEnabled(true);
        // Switching it on twice must leave one working server.
        RuntimeDebugServer.SetEnabled(true);
        Assert.StartsWith("Quelt", _client.Ask("help"));
    }

    [Fact]
    public void A_pause_holds_the_battle_but_not_the_answers_and_steps_move_it_on()
    {
        Assert.StartsWith("Paused", _client.Ask("pause"));
        Assert.Equal("Already paused", _client.Ask("pause"));
        // Lets the pause settle before the time is noted.
        _client.Game.Run(0.1f);
        float stopped = GameTime.Now;
        // The frames go on while game time stands still, which is why a paused game can still
        // answer.
        _client.Game.Run(1);
        Assert.Equal(stopped, GameTime.Now);

        _client.Ask("step");
        _client.Game.Run(0.2f);
        // One step moves the clock by 0.02 seconds, although the game ran for 0.2.
        Assert.Equal(stopped + 0.02f, GameTime.Now, 0.001f);

        // Nobody could lift the pause once the server is off, so switching it off must restore the
        // normal speed.
        RuntimeDebugServer.SetEnabled(false);
        _client.Game.Run(0.1f);
        Assert.Equal(1, GameTime.Scale);
    }

    [Fact]
    public void A_battle_online_goes_on_as_its_rules_say_whatever_was_set_before()
    {
        RenderPipeline picture = _client.Game.Host.Service<RenderPipeline>();
        // Reading a value does not count as tampering, while the call below, which changes the
        // time scale, does. Repeated arg parameters are passed on in their order.
        _client.Ask("invoke?path=TimeScaleManager/IsTimeScaleModified");
        Assert.False(GameDataManager.IsTampered);
        _client.Ask("invoke?path=TimeScaleManager/AddTimeScale&arg=a&arg=2&arg=Game");
        Assert.True(GameDataManager.IsTampered);
        // The time scale, the debug view and the pause are three separate changes, set here so
        // that going online has something to undo.
        GameLog.ExecuteCommand("RenderView Normals");
        _client.Ask("pause");
        Assert.Equal(DebugView.Normals, picture.DebugView);

        GameDataManager.OfflineMode.Set(false);
        // The reset happens within the next frames, not at the moment the mode is set.
        _client.Game.Run(0.1f);
        Assert.Equal((1f, DebugView.None, false), (GameTime.Scale, picture.DebugView, RuntimePauseHandler.IsPaused));
        // Questions that read or change the battle are refused online, even the mere overview.
        // Lifting a pause and looking at the screens stay possible, as the next lines check.
        foreach (string question in (string[])["world_overview", "inspect?path=TimeScaleManager", "inspect_set?path=x/y&value=1", "invoke?path=TimeScaleManager/PauseGame", "pause", "step"])
            Assert.Equal("ERROR: not in a battle online", _client.Ask(question));
        Assert.Equal("Not paused", _client.Ask("unpause"));
        Assert.StartsWith("Found", _client.Ask("ui_query?type=Panel"));
        Assert.Equal(1, GameTime.Scale);

        // The refusal depends on the current mode, so the same question works again offline.
        GameDataManager.OfflineMode.Set(true);
        Assert.StartsWith("--- TimeScaleManager", _client.Ask("inspect?path=TimeScaleManager"));
    }

    [Fact]
    public void Objects_can_be_looked_at_changed_and_called()
    {
        Assert.Contains("components", _client.Ask("world_overview"));
        Assert.StartsWith("Unknown root 'nobody'", _client.Ask("inspect?path=nobody"));
        // The name of the root is matched without regard to case, as is the method name further
        // down.
        Assert.StartsWith("--- RecycleMessageManager ---", _client.Ask("inspect?path=recyclemessagemanager"));
        // A path starts at a root and goes down member by member, private fields included.
        string settings = _client.Ask("inspect?path=CommonDataManager/_file/Record/miscSetting_v2");
        Assert.Contains("isMinimap: (EToggleOption)", settings);
        // The value is withheld, but the member is still listed.
        Assert.Contains("httpProxyUrl: <hidden>", settings);
        Assert.Equal("OK: deathReplaySpeedRatio = (Single) 0.25", _client.Ask("inspect_set?path=CommonDataManager/_file/Record/miscSetting_v2/deathReplaySpeedRatio&value=0.25"));
        // NaN is a valid float to the .NET parser, so the tool has to refuse it itself.
        Assert.Equal("Cannot parse 'NaN' as Single", _client.Ask("inspect_set?path=CommonDataManager/_file/Record/miscSetting_v2/deathReplaySpeedRatio&value=NaN"));
        Assert.Equal("OK: PauseGame() invoked (void)", _client.Ask("invoke?path=TimeScaleManager/pausegame"));
        Assert.Equal(0, GameTime.Scale);
        Assert.Equal("(Boolean) True", _client.Ask("invoke?path=TimeScaleManager/IsTimeScaleModified"));
        // Undoes the pause from above before the rest of the test runs.
        _client.Ask("invoke?path=TimeScaleManager/ResumeGame");

        // A task's result must not be readable while it runs: the caller would wait for a screenshot that only his own thread can make.
        string task = _client.Ask("invoke?path=ScreenshotModeManager/CaptureWithoutUIAsync");
        Assert.Contains("IsCompleted {get}", task);
        Assert.DoesNotContain("Result {get}", task);
    }

    [Fact]
    public void The_newest_log_entries_come_last()
    {
        for (int i = 0; i < 5; i++)
            GameLog.Error(LogModule.Todo, $"expected {i}");
        // Keeps the lines that begin with a bracket, so a heading does not count as an entry. Of
        // the five errors, the two newest remain, with the older one first.
        string[] lines = [.. _client.Ask("logs?count=2&module=todo&level=error").Split('\n').Where(static line => line.StartsWith('['))];
        Assert.Collection(lines, static line => Assert.EndsWith("expected 3", line.TrimEnd()), static line => Assert.EndsWith("expected 4", line.TrimEnd()));
    }

    [Fact]
    public void Screens_are_listed_and_clicked()
    {
        UDocUIManager.Instance.ShowGameComponentUI(UDocUIEnum.GAME_SETTING_PANEL);
        // The screen needs some frames before it can be found and clicked.
        _client.Game.Run(1);
        Assert.True(UDocUIManager.Instance.IsUIShown(UDocUIEnum.GAME_SETTING_PANEL));
        Assert.StartsWith("Found", _client.Ask("ui_query?selector=gen_CloseButton"));
        Assert.Contains("WorldBound: x=", _client.Ask("ui_inspect?name=gen_CloseButton"));

        // An open list lies above the screen that it belongs to.
        Dropdown list = UIToolkitHandler.GetUIDocuments().SelectMany(static document => document.Root.GetVisualDescendants()).OfType<Dropdown>()
            .First(list => _client.Game.IsSeen(list) && list.ItemCount > 1);
        // Picks an entry that is not selected, so the changed value proves that the click arrived.
        int other = list.Value == 0 ? 1 : 0;
        list.IsDropDownOpen = true;
        _client.Game.Run(0.2f);
        // The entry is found by its text, which is escaped because it may contain spaces or other
        // signs with a meaning in a query.
        Assert.StartsWith("Clicked", _client.Ask($"ui_click?text={Uri.EscapeDataString((string)list.Items[other]!)}"));
        _client.Game.Run(0.2f);
        // The click must both choose the entry and close the list, or the close button could not
        // be reached next.
        Assert.Equal((other, false), (list.Value, list.IsDropDownOpen));
        Assert.StartsWith("Clicked", _client.Ask("ui_click?name=gen_CloseButton"));
        _client.Game.Run(0.5f);
        Assert.False(UDocUIManager.Instance.IsUIShown(UDocUIEnum.GAME_SETTING_PANEL));
    }

    [Fact]
    public void A_text_is_found_though_a_part_of_it_has_a_colour()
    {
        var label = new TextBlock();
        // The colour splits the text into several pieces, so no single piece holds the whole
        // sentence that a search would look for.
        L10n.SetRich(label, "Hold <color=#FF0000>fire</color>!");
        Assert.Equal("Hold fire!", UIToolkitHandler.GetElementText(new Button { Content = label }));
    }

    [Fact]
    public void Tools_are_described_by_schemas_and_say_when_their_workshop_is_closed()
    {
        JsonArray tools = JsonNode.Parse(_client.Ask("schema"))!["tools"]!.AsArray();
        Assert.All(tools, static tool => Assert.Equal("object", (string?)tool!["inputSchema"]!["type"]));
        // Tool names must be unique, since a caller has nothing else to choose a tool by.
        Assert.Equal(tools.Select(static tool => (string?)tool!["name"]).Distinct().Count(), tools.Count);
        Assert.StartsWith("ERROR: vehicle workshop is not active.", _client.Ask("vehicle_state"));
        Assert.Equal("ERROR: workshop camera is not ready.", _client.Ask("camera_orbit?yawDelta=5"));
        // The headless game yields no picture here, so the error is the expected answer.
        Assert.Equal("ERROR: Failed to capture screenshot.", _client.Ask("screenshot?hideUi=true"));
    }

    [Fact]
    public void Programs_build_a_map_and_look_around_on_it()
    {
        Assert.StartsWith("ERROR: map workshop is not active.", _client.Ask("map_place?itemGuid=x"));
        // The game mode is started after the runtime has loaded.
        _client.Game.RunUntil(static () => AbstractStartUp.IsRuntimeLoaded, atMostSeconds: 60);
        var mode = new MapDIYGameMode();
        GameModeManager.Instance.StartGameMode(mode);
        // StartGameMode returns before the map is there. Until the camera system exists, the map
        // tools must refuse instead of working on a half-loaded map.
        Assert.StartsWith("ERROR: a map is being loaded.", _client.Ask("map_state"));
        _client.Game.RunUntil(() => mode.FreeCamSystem is not null, atMostSeconds: 30);
        // The first line of the answer is a heading. The second begins with the guid of the first
        // match, which ends at the first space. "First side" is sent as "First+side".
        string[] items = [.. new[] { "Meadow", "First side", "Second side", "Patrol point" }.Select(name => _client.Ask($"map_catalog?search={name}".Replace(' ', '+')).Split('\n')[1].Split(' ')[0])];
        Assert.Equal("ERROR: pass pos=x,y,z for the placement position.", _client.Ask($"map_place?itemGuid={items[0]}"));
        // Nothing has been placed yet, so saving must fail; after the loop below, the same request
        // succeeds.
        Assert.StartsWith("ERROR: a map needs all three tag items", _client.Ask("map_save?name=Four"));
        // Puts the items at 0, 20, 40 and 60 on both axes, so they do not lie on top of each
        // other.
        foreach ((int i, string item) in items.Index())
            Assert.StartsWith("ok ruleGuid=", _client.Ask($"map_place?itemGuid={item}&pos={i * 20},0,{i * 20}"));
        Assert.StartsWith("ok saved 'Four' rules=4", _client.Ask("map_save?name=Four"));
        // Saving under a name in use does not overwrite the map.
        Assert.StartsWith("ERROR: 'Four' already exists.", _client.Ask("map_save?name=Four"));
        Assert.Contains("pivot:(5.00,6.00,7.00)", _client.Ask("camera_focus?pivot=5,6,7"));

        // Values that are empty or cannot be parsed are ignored.
        string view = _client.Ask("camera_state");
        // The whole description of the camera must stay the same, so a bad value may not reset a
        // field to zero either.
        Assert.Equal(view, _client.Ask("camera_set?distance=&fov=&orthographic=&yaw=left"));
        Assert.Contains("ocean: True height:2\n", _client.Ask("map_scene_settings?ocean=true&oceanHeight=2"));
        // Empty values keep what the request before has set, so the ocean stays on at height 2.
        Assert.Contains("ocean: True height:2\n", _client.Ask("map_scene_settings?ocean=&oceanHeight=&season="));
        // Clears the map first, so the four items after loading can come from the saved file
        // alone.
        Assert.StartsWith("ok new map", _client.Ask("map_new"));
        Assert.StartsWith("ok loaded 'Four' items=4", _client.Ask("map_load?name=Four"));
        GameModeManager.Instance.ExitGameMode();
    }

    [Fact]
    public void The_reference_for_scripts_is_searched()
    {
        Assert.StartsWith("Lua modding API — ", _client.Ask("lua_api"));
        Assert.Contains("GameAPI", _client.Ask("lua_api?class=gameapi"));
        Assert.Contains("\nvoid SetTotalPlayedTimeInMileSecond(", _client.Ask("lua_api?class=AchievementManager"));
        // A property is listed without parentheses on a line of its own. Line breaks are made
        // uniform so that the comparison holds on each platform.
        Assert.Contains("\nboolean IsReplayed\n", _client.Ask("lua_api?class=BaseInitSystem").ReplaceLineEndings("\n"));
        Assert.StartsWith("No methods match \"nothing-like-this\"", _client.Ask("lua_api?search=nothing-like-this"));
    }

    [Fact]
    public void Keys_mouse_and_gamepad_go_the_way_of_all_input_and_are_let_go()
    {
        InputDevices devices = _client.Game.Host.Service<InputDevices>();
        var seen = new List<InputEvent>();
        // Collects the events as they arrive, since a later look at the devices would show just
        // the current state.
        devices.Arrived += () => seen.AddRange(devices.Events);

        // The answer comes after the hold time, so the key must be up again when it is checked
        // below.
        Assert.Equal("Pressed LeftCtrl+C for 0.10s", _client.Ask("key_press?key=leftCtrl,c&duration=0.1"));
        Assert.Contains(seen, static e => e is { Kind: InputEventKind.KeyDown, Code: (int)Key.C, Modifiers: KeyModifiers.Control });
        Assert.False(devices.Keyboard.IsDown(Key.C));
        // One unknown name rejects the whole combination, although "w" is a valid key.
        Assert.StartsWith("Unknown key 'nokey'", _client.Ask("key_press?key=w,nokey"));

        Assert.StartsWith("Clicked Right x2", _client.Ask("mouse_click?x=10&y=20&button=RIGHT&clicks=2"));
        // Copied into an array here, before the drag adds mouse events of its own. Two clicks make
        // two presses and two releases.
        InputEvent[] clicks = [.. seen.Where(static e => e.Kind is InputEventKind.MouseDown or InputEventKind.MouseUp)];
        Assert.Equal(4, clicks.Length);
        // A button is held for 0.05 seconds between press and release.
        Assert.Equal(0.05, clicks[1].Time - clicks[0].Time, 0.001);
        // The request counts y from the top, the event from the bottom. In a picture 1080 pixels
        // high, row 20 becomes 1080 - 1 - 20 = 1059.
        Assert.Equal(new Vector2(10, _client.Game.Display.PixelSize.Y - 21), clicks[0].Position);

        Assert.StartsWith("Dragged Left", _client.Ask("mouse_drag?x1=0&y1=0&x2=100&y2=0&duration=0.2"));
        Assert.Equal("Gamepad state held 0.10s, back to neutral", _client.Ask("gamepad_state?buttons=a,dpadUp&ry=1&duration=0.1"));
        Assert.Contains(seen, static e => e is { Kind: InputEventKind.GamepadAxis, Code: (int)GamepadAxis.RightY, Value: 1 });
        // Back to neutral does not mean unplugged: the gamepad stays connected until the server is
        // switched off.
        Assert.NotNull(devices.CurrentGamepad);

        RuntimeDebugServer.SetEnabled(false);
        _client.Game.Run(0.1f);
        Assert.Null(devices.CurrentGamepad);
    }

    [Fact]
    public void A_click_waits_until_the_screens_hear_it()
    {
        TopLevel root = _client.Game.Ui().Root;
        bool hasOpened = false, isHeard = false;
        // The handlers tunnel, so the root sees the pointer before the controls below it can
        // handle the event.
        root.AddHandler(Avalonia.Input.InputElement.PointerMovedEvent, (_, _) =>
        {
            // Blocks input at the first movement alone. The press that follows must wait out that
            // frame, or the click would be lost.
            if (!hasOpened)
                UDocUIManager.DisableEventSystemOneFrame();   // as an opening screen does
            hasOpened = true;
        }, RoutingStrategies.Tunnel);
        root.AddHandler(Avalonia.Input.InputElement.PointerPressedEvent, (_, _) => isHeard = true, RoutingStrategies.Tunnel);
        _client.Ask("mouse_click?x=10&y=20");
        // Both must be true: without the movement the block was not tested, and without the press
        // the click got lost.
        Assert.True(hasOpened && isHeard);
    }
}
