import { expect, it, vi } from "vitest"
import { command, message, plan } from "../scriptedRun.testing"
import * as questions from "./ownQuestions"
import { buildThreadFeed } from "./threadFeed"

it("an answer that grows has no long conversation put in order anew, also while something is said to the agent", () => {
  const puttingInOrder = vi.spyOn(questions, "ownQuestions")
  const activities = [command("ls", 2)]
  const answer = message("assistant", "先看", 3, { streaming: true })
  const messages = [message("user", "查一下", 1), answer, message("user", "快点", 4)]
  const plans = [plan("计划", 2)]
  const before = buildThreadFeed({ activities, messages, plans })
  const grown = { ...answer, text: "先看借条" }
  const feed = buildThreadFeed({ activities, messages: messages.with(1, grown), plans })
  expect(feed.filter((entry, place) => entry !== before[place])).toMatchObject([{ message: grown }])
  expect(puttingInOrder).toHaveBeenCalledOnce()
})

it("an answer whose time cannot be read keeps no later step above it", () => {
  const messages = [message("user", "查一下", 1), message("assistant", "好", 3, { createdAt: "" })]
  const later = [message("user", "还有呢", 5), message("assistant", "没有了", 7)]
  const steps = [command("ls", 2), command("pwd", 6)]
  const feed = buildThreadFeed({ activities: steps, messages: [...messages, ...later] })
  const places = steps.map((step) => feed.findIndex(({ createdAt }) => createdAt === step.createdAt))
  expect(places).toEqual([1, 4])
})
