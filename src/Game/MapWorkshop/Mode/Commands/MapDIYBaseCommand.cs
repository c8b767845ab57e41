namespace Vantrel.Core.GameMode.MapDIY;

/// <summary>One step in the map workshop that can be taken back.</summary>
public abstract class MapDIYBaseCommand : BaseGameModeCommand<MapDIYGameMode>
{
    public override void Dispose() { }

    public override string GetName() => GetType().Name;
}

/// <summary>Several changes that are one step for the player.</summary>
public sealed class MapDIYBatchCommand(IReadOnlyList<MapDIYBaseCommand> commands) : MapDIYBaseCommand
{
    public override void OnExecute(MapDIYGameMode gameMode, bool isReDo)
    {
        foreach (MapDIYBaseCommand command in commands)
            command.OnExecute(gameMode, isReDo);
    }

    public override void OnRollExecute(MapDIYGameMode gameMode)
    {
        foreach (MapDIYBaseCommand command in commands.Reverse())
            command.OnRollExecute(gameMode);
    }

    public override void Dispose()
    {
        foreach (MapDIYBaseCommand command in commands)
            command.Dispose();
    }
}
