namespace Vantrel.Core;

/// <summary>One change that an editor makes, and the way back.</summary>
/// <typeparam name="T">The editor's mode.</typeparam>
public abstract class BaseGameModeCommand<T> : IDisposable
{
    /// <param name="gameMode">The editor.</param>
    /// <param name="isReDo">The change was made and taken back before.</param>
    public abstract void OnExecute(T gameMode, bool isReDo);

    public abstract void OnRollExecute(T gameMode);

    /// <summary>The command will never run again, in either direction.</summary>
    public abstract void Dispose();

    /// <summary>A text key.</summary>
    public abstract string GetName();
}
