using Vantrel.Core;
using Xunit;

namespace Vantrel.Tests;

internal static class TestEnd
{
    /// <summary>Ends a test, which has failed if its game has logged an error.</summary>
    /// <param name="field">The game, or what has started it.</param>
    public static void EndWithoutErrors(this IDisposable field, HeadlessGame game)
    {
        string[] errors = [.. game.Errors];
        field.Dispose();

        // Where there is no OpenGL, the error is why the test was skipped.
        if (TestContext.Current.TestState is not { Result: TestResult.Skipped })
            Assert.Empty(errors);
    }
}
