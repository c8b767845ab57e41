namespace Vantrel.Core.GameMode.MapDIY;

/// <summary>Base class of undoable commands in the map workshop.</summary>
public abstract class MapDIYBaseCommand : BaseGameModeCommand<MapDIYGameMode>
{
    /// <summary>Values of the items that the command adds, to check whether there is room for them.</summary>
    public virtual IEnumerable<DIYMapItemComponentJson> Added => [];

    /// <summary>Called instead of executing the command, if it is refused.</summary>
    public virtual void Refuse() { }

    public override void Dispose() { }

    public override string GetName() => GetType().Name;
}

/// <summary>Several changes that are one step for the player.</summary>
public sealed class MapDIYBatchCommand(IReadOnlyList<MapDIYBaseCommand> commands) : MapDIYBaseCommand
{
    public override IEnumerable<DIYMapItemComponentJson> Added => commands.SelectMany(static command => command.Added);

    public override void Refuse()
    {
        foreach (MapDIYBaseCommand command in commands)
            command.Refuse();
    }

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
