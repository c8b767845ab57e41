using Vantrel.Core;

Console.WriteLine(GameInfo.Title);
