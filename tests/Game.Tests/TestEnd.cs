using Vantrel.Core;
using Xunit;

namespace Vantrel.Tests;

internal static class TestEnd
{
    /// <summary>Ends a test, and fails it if its game has logged an error.</summary>
    /// <param name="field">The game, or the object that has started it.</param>
    public static void EndWithoutErrors(this IDisposable field, HeadlessGame game)
    {
        string[] errors = [.. game.Errors];
        field.Dispose();

        // Without OpenGL, this error is the reason why the test was skipped.
        if (TestContext.Current.TestState is not { Result: TestResult.Skipped })
            Assert.Empty(errors);
    }
}
