using Vantrel.Core;

namespace Vantrel.Tests.Services;

internal static class Waits
{
    /// <summary>Lets the game go on until the task is done, and gives its result.</summary>
    public static T Await<T>(this HeadlessGame game, Task<T> task, float atMostSeconds = 20)
    {
        game.RunUntil(() => task.IsCompleted, atMostSeconds);
        return task.GetAwaiter().GetResult();
    }
}
