using System.IO.Hashing;
using System.Text;
using Vantrel.Tests;
using Xunit;
using Xunit.Sdk;
using Xunit.v3;

[assembly: TestClassOrderer<TestOrder>]
[assembly: TestMethodOrderer<TestOrder>]
[assembly: TestCaseOrderer<TestOrder>]

namespace Vantrel.Tests;

/// <summary>
/// The tests share one process, so state that one leaves behind may break another. They run in the same order on every machine, so that such a
/// failure can be repeated. Any text in <c>TARNHOLD_TEST_ORDER</c> gives another order, to find more such failures.
/// </summary>
public sealed class TestOrder : ITestClassOrderer, ITestMethodOrderer, ITestCaseOrderer
{
    private static readonly string? Shuffle = Environment.GetEnvironmentVariable("TARNHOLD_TEST_ORDER");

    public IReadOnlyCollection<T?> OrderTestClasses<T>(IReadOnlyCollection<T?> classes) where T : ITestClass =>
        [.. classes.OrderBy(static test => Place(test?.TestClassName))];

    public IReadOnlyCollection<T?> OrderTestMethods<T>(IReadOnlyCollection<T?> methods) where T : ITestMethod =>
        [.. methods.OrderBy(static test => Place(test?.MethodName))];

    public IReadOnlyCollection<T> OrderTestCases<T>(IReadOnlyCollection<T> cases) where T : ITestCase =>
        [.. cases.OrderBy(static test => Place(test.TestCaseDisplayName))];

    private static ulong Place(string? name) => XxHash3.HashToUInt64(Encoding.UTF8.GetBytes(Shuffle + name));
}
