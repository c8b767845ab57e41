namespace Vantrel.Core;

/// <summary>Base class of editor commands that can be undone.</summary>
/// <typeparam name="T">The editor's mode.</typeparam>
public abstract class BaseGameModeCommand<T> : IDisposable
{
    /// <param name="gameMode">The editor.</param>
    /// <param name="isReDo">True if the command was undone before.</param>
    public abstract void OnExecute(T gameMode, bool isReDo);

    public abstract void OnRollExecute(T gameMode);

    /// <summary>Called when the command will never run again, in either direction.</summary>
    public abstract void Dispose();

    /// <summary>The command's name. In the vehicle workshop it is a text key.</summary>
    public abstract string GetName();
}
