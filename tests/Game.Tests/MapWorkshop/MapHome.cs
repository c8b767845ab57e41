using System.Numerics;
using Vantrel.Core;
using Vantrel.Core.Data;
using Vantrel.Core.GameMode;
using Vantrel.Tests.Assets;

namespace Vantrel.Tests.MapWorkshop;

/// <summary>A home folder, with the map workshop and the game's own items.</summary>
internal sealed class MapHome : IDisposable
{
    private readonly OwnHome _home = new();

    public HeadlessGame Game { get; private set; } = OwnHome.Start();
    public MapDIYGameMode Mode { get; private set; } = null!;

    /// <summary>GUID of the catalogue's item with this name.</summary>
    public static string Item(string name) =>
        DIYMapDataManager.Instance.GetAllDataList().Single(item => item.Name == $"map-item-{name}").itemGUID;

    public MapDIYGameMode Enter()
    {
        Mode = new MapDIYGameMode();
        GameModeManager.Instance.StartGameMode(Mode);
        Game.RunUntil(() => Mode.FreeCamSystem is not null, atMostSeconds: 30);
        return Mode;
    }

    /// <summary>Opens the map workshop, and waits for its screen.</summary>
    public MapDIYGameMode Open()
    {
        Enter();
        Game.RunUntil(static () => UDocUIManager.Instance.IsUIShown(UDocUIEnum.MAP_WORKSHOP_UI), atMostSeconds: 10);
        return Mode;
    }

    public void Leave()
    {
        GameModeManager.Instance.ExitGameMode();
        Game.Run(0.2f);
    }

    /// <summary>Restarts the game; saved files stay.</summary>
    public void Restart()
    {
        Game.Dispose();
        Game = OwnHome.Start();
    }

    public T Ask<T>(Task<T> question) => Game.ResultOf(question);

    public DIYMapItemComponent Place(string name, Vector3 place = default)
    {
        WorkshopOpResult answer = Ask(Mode.PlaceAsync(Item(name), place, Vector3.Zero, Vector3.One));
        return answer.Ok ? Mode.RegisteredItems.Last() : throw new InvalidOperationException($"{name}: {answer.Message}");
    }

    /// <summary>Builds level ground with everything that a battle needs.</summary>
    public void BuildField()
    {
        Place("Meadow");
        Place("RedStart", new Vector3(0, 2, -80));
        Place("BlueStart", new Vector3(0, 2, 80));
        Place("Patrol", new Vector3(20, 2, 0));
    }

    public void Dispose()
    {
        if (GameModeManager.IsValid && GameModeManager.HasActiveGameMode)
            GameModeManager.Instance.ExitGameMode();
        Game.Dispose();
        _home.Dispose();
    }
}
