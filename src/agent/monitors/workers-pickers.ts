import { h, listOf } from "../../base";
import type { WorkedJob, Workers } from "./workers-answer";

type Choice = [value: string, label: string];

/** Narrow the board to a project or a job among those worked on now. Empty: all of them. */
export function createPickers(look: () => void) {
  const project = picker("Project", "The project to show");
  const job = picker("Job", "The job to show");
  const offered = new WeakMap<HTMLSelectElement, string>();

  project.addEventListener("change", () => {
    job.value = "";
    offered.delete(job);
    look();
  });
  job.addEventListener("change", look);

  /** Made anew only when its list changes: it may stand open. A choice that is gone gives way to all. */
  function fill(select: HTMLSelectElement, choices: readonly Choice[]): void {
    const list = JSON.stringify(choices);
    if (offered.get(select) === list) return;
    offered.set(select, list);
    const { value } = select;
    select.replaceChildren(...choices.map(([value, text]) => h("option", { value, text })));
    select.value = choices.some(([offer]) => offer === value) ? value : "";
  }

  function clear(): void {
    fill(project, [["", "All projects"]]);
    fill(job, [["", "All jobs"]]);
    project.hidden = true;
    job.hidden = true;
  }

  clear();
  return {
    project,
    job,
    clear,
    offer(answer: Workers): void {
      const projects = listOf(answer.projects) as NonNullable<Workers["projects"]>;
      const jobs = listOf(answer.jobs) as WorkedJob[];
      fill(project, [["", "All projects"], ...projects.map(({ key, title }): Choice => [key, title || "A project"])]);
      fill(job, [
        ["", "All jobs"],
        ...jobs.filter((one) => !one.earlier_run).map((one): Choice => [one.job_id, nameOf(one)]),
        ...jobs.filter((one) => one.earlier_run).map((one): Choice => [one.job_id, earlierNameOf(one)]),
      ]);
      project.hidden = projects.length < 2 && !project.value;
      job.hidden = !jobs.length;
    },
    get chosen() {
      return { project: project.value, job: job.value };
    },
    query(): string {
      const asked = [["job", job.value] as const, ["project", project.value] as const].filter(([, value]) => value);
      return asked.map(([name, value], n) => `${n ? "&" : "?"}${name}=${encodeURIComponent(value)}`).join("");
    },
  };
}

const picker = (name: string, title: string): HTMLSelectElement =>
  h("select", { class: "field", "aria-label": name, title });

const nameOf = ({ title, job_id }: WorkedJob): string => (title ? `${title} (${job_id})` : job_id);

/** The parcel's id stands before the "~" in its earlier runs' ids. */
function earlierNameOf({ title, job_id, started }: WorkedJob): string {
  return `${title || job_id.split("~")[0]}, earlier run${started ? ` of ${usTime(started)}` : ""}`;
}

/** "12/25/2026 4:05 PM", wherever it is read. */
function usTime(at: number): string {
  const time = new Date(at * 1000);
  const date = time.toLocaleDateString("en-US");
  return `${date} ${time.toLocaleTimeString("en-US", { hour: "numeric", minute: "2-digit" })}`;
}
